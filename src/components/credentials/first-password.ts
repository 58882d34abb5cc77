import { authAPI, errorCodeOf } from '@/core/api/api-client'
import type { AuthUser } from '@/core/session/auth-store'

/** Gives an account its first password, also when an earlier press has done so and its answer was lost. */
export async function setFirstPassword(new_password: string): Promise<AuthUser> {
  try {
    return (await authAPI.changePassword({ new_password })).data
  } catch (failure) {
    // The server wants the current password of somebody who has none yet, as far as this phone knows.
    if (errorCodeOf(failure) !== 'invalid_current_password') throw failure
    const { data: user } = await authAPI.me()
    if (!user.has_password) throw failure
    return user
  }
}
