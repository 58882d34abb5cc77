import { appLockAvailable } from '@/core/session/app-lock'
import { tr } from '@/i18n/lookup'
import { facts, permissions } from '@/platform'
import { registerForPush } from '@/services/notices/push'
import { useSettings } from '@/settings/settings-store'
import { useStore } from '@/store/device-store'
import { registerPhoneKey } from './phone-key'

/** Moves the switch at once, and back when the person doesn't let the app post notices. */
export async function toggleNotifyWhenClose(on: boolean): Promise<void> {
  const { setNotifyWhenClose } = useSettings.getState()
  setNotifyWhenClose(on)
  if (!on || !facts.isPhysicalDevice) return
  if (await mayPostNotices()) {
    registerForPush().catch(() => {})
    return
  }
  setNotifyWhenClose(false)
  useStore.getState().showToast(tr('near.notify.enableHint'))
}

const mayPostNotices = () =>
  permissions.request(['notifications']).then(
    ([answer]) => answer === 'granted',
    () => false,
  )

/** The lock needs a phone that can tell who holds it. */
export async function toggleAppLock(on: boolean): Promise<void> {
  if (on && !(await appLockAvailable())) {
    useStore.getState().showToast(tr('lock.unavailable'))
    return
  }
  useSettings.getState().setAppLock(on)
  registerPhoneKey()
}
