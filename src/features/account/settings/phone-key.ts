import { ensureKeyRegistered } from '@/core/keys/unlock-key'
import { currentSession } from '@/core/session/auth-store'
import { apiErrorMessage } from '@/i18n/error-texts'
import { useStore } from '@/store/device-store'

/** Makes sure that the server knows the key with which this phone opens doors. */
export function registerPhoneKey(): void {
  const session = currentSession()
  ensureKeyRegistered().catch(error => {
    if (session === currentSession()) useStore.getState().showToast(apiErrorMessage(error))
  })
}
