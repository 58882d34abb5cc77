import { vi } from 'vitest'

// One worker runs many test files. Each begins at the true time, with a new phone and none of the app loaded.
vi.useRealTimers()
vi.resetModules()
delete (globalThis as { simulatedPhone?: unknown }).simulatedPhone
