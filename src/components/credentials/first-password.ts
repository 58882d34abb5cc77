import { authAPI } from '@/core/api/auth'
import type { AuthUser } from '@/core/session/auth-store'
import { tr } from '@/i18n/lookup'
import { errorCodeOf } from '@/lib/http-failure'
import { FormError } from '@/lib/use-busy'

const isRefused = (failure: unknown) => errorCodeOf(failure) === 'invalid_current_password'

/** Gives an account its first password, also when an earlier press has done so and its answer was lost. */
export async function setFirstPassword(new_password: string): Promise<AuthUser> {
  try {
    return (await authAPI.changePassword({ new_password })).data
  } catch (failure) {
    if (!isRefused(failure)) throw failure
  }
  // There is one by now. Whether it is this one, only the server can tell.
  const { data } = await authAPI
    .changePassword({ current_password: new_password, new_password })
    .catch(failure => {
      throw isRefused(failure) ? new FormError(tr('changePw.error.maybeDone')) : failure
    })
  return data
}
