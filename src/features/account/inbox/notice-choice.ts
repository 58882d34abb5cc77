import { notificationsAPI } from '@/core/api/notifications'
import { currentSession } from '@/core/session/auth-store'
import { tr } from '@/i18n/lookup'
import { httpStatusOf } from '@/lib/http-failure'
import { currentPushToken, outdateRegistration, registerLate } from '@/services/notices/push'
import { type NotifCategory, useSettings } from '@/settings/settings-store'
import { useStore } from '@/store/device-store'

/** Moves the switch at once, and back when the server doesn't take the change. */
export async function chooseNotices(category: NotifCategory, on: boolean): Promise<undefined> {
  const { setNotifPref } = useSettings.getState()
  const session = currentSession()
  setNotifPref(category, on)
  try {
    await notificationsAPI.updateNotifPrefs({ prefs: { [category]: on }, token: currentPushToken() })
  } catch (error) {
    if (session !== currentSession()) return
    // An older server takes the choices only with the phone's registration, and a lost answer tells nothing.
    outdateRegistration()
    if (httpStatusOf(error) !== 404) {
      setNotifPref(category, !on)
      useStore.getState().showToast(tr('notif.sync.failed'))
    }
    void registerLate().catch(() => {})
  }
}
