import { vi } from 'vitest'

// One worker runs many test files. Each begins with a new phone, and none of the app is loaded.
vi.useRealTimers()
vi.resetModules()
delete (globalThis as { simulatedPhone?: unknown }).simulatedPhone
