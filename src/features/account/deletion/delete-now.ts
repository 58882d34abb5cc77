import { authAPI, type DeletionBlocker } from '@/core/api/auth'
import { currentSession, useAuthStore } from '@/core/session/auth-store'
import { consumeSessionExpired, markAccountDeleted } from '@/core/session/session'
import { tr } from '@/i18n/lookup'
import { errorBodyOf, errorCodeOf } from '@/lib/http-failure'
import { isRecord } from '@/lib/is-record'
import { FormError } from '@/lib/use-busy'
import { useStore } from '@/store/device-store'

/** Deletes the account and signs it out here. `password` is empty for an account without one. */
export async function deleteNow(password: string): Promise<void> {
  const session = currentSession()
  try {
    await authAPI.deleteAccount(password)
  } catch (failure) {
    if (errorCodeOf(failure) !== 'invalid_current_password') throw failure
    throw new FormError(tr('changePw.error.current'))
  }
  // Another request may have found the account gone already, and somebody else have signed in.
  if (session !== currentSession()) return
  consumeSessionExpired()
  markAccountDeleted()
  // While the account is signed in: doors that the phone opened by itself still go into its log.
  useStore.getState().reset()
  useAuthStore.getState().logout()
}

/** What the server found in the way since the page has asked. */
export function newBlockersIn(failure: unknown): DeletionBlocker[] | undefined {
  const body = errorBodyOf(failure)
  const isBlocked = errorCodeOf(failure) === 'account_deletion_blocked'
  return isBlocked && isRecord(body) && Array.isArray(body.blockers) ? body.blockers : undefined
}
