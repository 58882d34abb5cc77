import { isUnclear } from '@/lib/http-failure'
import { currentSession, useAuthStore } from './auth-store'

let isRunning = false

/**
 * Runs the request that deletes the account. Until its answer says otherwise, whatever ends the sign-in counts as the
 * deletion: somebody who signs in anew would get a new, empty account.
 */
export async function whileDeleting<T>(request: () => Promise<T>): Promise<T> {
  const session = currentSession()
  const { setMayBeDeleted } = useAuthStore.getState()
  isRunning = true
  setMayBeDeleted(true)
  try {
    return await request()
  } catch (failure) {
    if (!isUnclear(failure) && session === currentSession()) setMayBeDeleted(false)
    throw failure
  } finally {
    isRunning = false
  }
}

/** Whether a good answer to a request that is made now proves that the account is still there. */
export const wouldProveAccount = () => !isRunning && useAuthStore.getState().mayBeDeleted
