import { httpStatusOf } from '@/lib/http-failure'
import { singleFlight } from '@/lib/single-flight'
import { facts } from '@/platform'
import { currentSession, useAuthStore } from './auth-store'
import { bareClient } from './bare-client'
import { tokens } from './sign-in-storage'

type ForcedLogoutHandler = (accountId: number | undefined) => void

let onForcedLogout: ForcedLogoutHandler | undefined
let sessionExpired = false
let accountDeleted = false

/** The one handler that clears what the leaving account has left in the app. */
export function setForcedLogoutHandler(handler: ForcedLogoutHandler) {
  onForcedLogout = handler
}

/** True once after a forced sign-out. */
export function consumeSessionExpired(): boolean {
  const expired = sessionExpired
  sessionExpired = false
  return expired
}

export function markAccountDeleted() {
  accountDeleted = true
}

/** True once after the account was deleted. */
export function consumeAccountDeleted(): boolean {
  const deleted = accountDeleted
  accountDeleted = false
  return deleted
}

/**
 * Gets the session a new access token, or nothing: when the server refuses, the user is signed out; when it can't be
 * reached, the next request tries again. Requests of one session share one refresh.
 */
export const refreshSession = singleFlight(async (session: number): Promise<string | undefined> => {
  if (facts.IS_WEB) await tokens.readAgain()
  const refresh = tokens.refresh()
  // Browsers keep theirs in a cookie.
  if (!refresh && !facts.IS_WEB) return forceLogout()
  try {
    const { data } = await bareClient.post('/auth/refresh/', { refresh })
    const access: string | undefined = data?.access ?? data?.token
    if (!access || session !== currentSession()) return undefined
    await useAuthStore.getState().setToken(access, data.refresh)
    return access
  } catch (error) {
    const refused = [401, 403].includes(httpStatusOf(error) ?? 0)
    if (refused && session === currentSession()) forceLogout()
    return undefined
  }
})

/**
 * The only sign-out that nobody asks for. The sign-in page tells of it, unless the app is ended before somebody looks. It
 * also shows, without a word, where the phone can't read who is signed in (`lib/saved-store.ts`).
 */
function forceLogout(): undefined {
  const { isAuthenticated, user, mayBeDeleted, clearAuth } = useAuthStore.getState()
  if (isAuthenticated) {
    if (mayBeDeleted) accountDeleted = true
    else sessionExpired = true
    clearAuth()
    onForcedLogout?.(user?.id)
  } else {
    tokens.clear().catch(() => {})
  }
}
