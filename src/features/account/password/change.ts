import { setFirstPassword } from '@/components/credentials/first-password'
import { authAPI, type PasswordChange } from '@/core/api/auth'
import { currentSession, useAuthStore } from '@/core/session/auth-store'
import type { TextKey } from '@/i18n/dictionaries/dictionary'
import { tr } from '@/i18n/lookup'
import { errorCodeOf, isUnclear } from '@/lib/http-failure'
import { FormError } from '@/lib/use-busy'
import { useStore } from '@/store/device-store'

const REFUSALS = new Map<unknown, TextKey>([
  ['invalid_current_password', 'changePw.error.current'],
  ['invalid_reset_token', 'changePw.error.resetExpired'],
])

/** The sign-in in which a change got no clear answer: a refusal proves nothing then, for the new password may hold. */
let unclearIn: number | undefined

/**
 * Changes the password. `proof` shows whose it is; an account without one needs none. Throws a `FormError` when the
 * server doesn't take the proof.
 */
export async function changePassword(new_password: string, proof?: Omit<PasswordChange, 'new_password'>) {
  const session = currentSession()
  try {
    const user = proof
      ? (await authAPI.changePassword({ ...proof, new_password })).data
      : await setFirstPassword(new_password)
    if (session !== currentSession()) return
    unclearIn = undefined
    useAuthStore.getState().setUser(user)
    useStore.getState().showToast(tr('changePw.saved'))
  } catch (failure) {
    if (isUnclear(failure)) unclearIn = session
    const refusal = REFUSALS.get(errorCodeOf(failure))
    if (!refusal) throw failure
    throw new FormError(tr(unclearIn === session ? 'changePw.error.maybeDone' : refusal))
  }
}
