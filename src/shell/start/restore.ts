import { hydrateLease } from '@/core/keys/unlock-lease'
import { useAuthStore } from '@/core/session/auth-store'
import { device, tokens } from '@/core/session/sign-in-storage'
import { useLangStore } from '@/i18n/language'
import { whenRestored } from '@/lib/saved-store'
import { restoreVisits } from '@/services/arrival/visits'
import { useSettings } from '@/settings/settings-store'
import { useHouseStore } from '@/store/house-store'
import { forgetAccount } from '../signed-in/forget-account'
import { restoreHousehold } from './household'

/**
 * Reads back what the first page shows and asks with, and waits for every read to end, also for those that fail: a
 * request without the stored token would look like an expired sign-in.
 */
export const restore = () =>
  Promise.allSettled([
    // Also where the tokens can't be read: without its lease the phone opens no door by itself.
    tokens.hydrate().finally(() => hydrateLease(Boolean(tokens.refresh()))),
    device.hydrate(),
    whenRestored(useAuthStore).then(wasStored => {
      if (useAuthStore.getState().isAuthenticated) return restoreHousehold()
      // Where the phone can't tell yet, somebody may well be signed in.
      return wasStored === undefined ? undefined : finishSignOut(wasStored)
    }),
    whenRestored(useHouseStore),
    whenRestored(useSettings),
    whenRestored(useLangStore),
    restoreVisits(),
  ])

/** An app that was ended in the middle of a sign-out has forgotten the user, but not yet everything else. */
async function finishSignOut(wasStored: boolean) {
  forgetAccount()
  if (wasStored) await tokens.clear()
}
