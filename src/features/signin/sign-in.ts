import { inSeconds } from '@/components/credentials/countdown'
import type { OtpAnswer } from '@/core/api/auth'
import { currentSession, useAuthStore } from '@/core/session/auth-store'
import type { TextKey } from '@/i18n/dictionaries/dictionary'
import { httpStatusOf, isUnclear } from '@/lib/http-failure'
import { credentials } from '@/platform'
import { dismissNotices } from '@/services/notices/notices'
import { useSettings } from '@/settings/settings-store'

/**
 * Signs in with the server's answer to a request of the session `askedIn`: whoever left the page may have signed in as
 * somebody else since. What is still to be asked is noted first: the route guard acts on the sign-in.
 */
export function signIn(
  { is_new_user, reset_token, reset_expires_in, user, token, refresh }: OtpAnswer,
  askedIn: number,
) {
  if (askedIn !== currentSession()) return
  const auth = useAuthStore.getState()
  if (is_new_user) {
    auth.setNeedsProfile(true)
    auth.setNeedsPasswordPrompt(true)
  } else if (reset_token) startReset({ reset_token, reset_expires_in })
  auth.login(user, token, refresh)
  // After a sign-out without network those of the last person went on coming.
  void dismissNotices().catch(() => {})
  void dropImpossibleLock()
}

/** Where the phone can't tell who holds it, nobody passes the app lock: signing in anew is the only way out. */
const dropImpossibleLock = () =>
  credentials.enrolledLevel().then(
    level => level === 'none' && useSettings.getState().setAppLock(false),
    () => {},
  )

/** From here on the route guard shows the page for a new password. */
export function startReset(reset: { reset_token: string; reset_expires_in?: number }) {
  const auth = useAuthStore.getState()
  auth.setPendingResetToken(reset.reset_token)
  auth.setPendingResetExpiresAt(inSeconds(reset.reset_expires_in ?? 0))
}

export function endReset() {
  const auth = useAuthStore.getState()
  auth.setPendingResetToken(null)
  auth.setPendingResetExpiresAt(null)
}

/** Why a password was not accepted, unless the server says it. Its own troubles must not send people to a new one. */
export function passwordFailure(error: unknown): TextKey {
  if (isUnclear(error)) return 'login.error.server'
  return httpStatusOf(error) === 429 ? 'common.error.generic' : 'login.error.credentials'
}
