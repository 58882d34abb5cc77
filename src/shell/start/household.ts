import { currentSession } from '@/core/session/auth-store'
import { useStore } from '@/store/device-store'

let restored: { session: number; end: Promise<void> } | undefined

/** Brings back what the phone remembers of the household, once in each sign-in. Never fails. */
export function restoreHousehold(): Promise<void> {
  const session = currentSession()
  if (restored?.session !== session)
    restored = {
      session,
      end: useStore
        .getState()
        .hydrateCache()
        .catch(() => {}),
    }
  return restored.end
}
