import { useEffect, useState } from 'react'
import { isOnline } from '@/core/session/connectivity'
import { facts, systemPages } from '@/platform'

/** Once in each run of the app. */
let isStarted = false

/** Whether the phone surely has no internet. A browser leads to no settings that would help. */
export const internetEntryStep = async () => !facts.IS_WEB && (await isOnline()) === false

/** Opens the phone's panel for Wi-Fi and mobile data, or the app's settings where there is none. */
export const openNetworkSettings = () =>
  systemPages
    .sendIntent('android.settings.panel.action.INTERNET_CONNECTIVITY')
    .catch(systemPages.openAppSettings)
    .catch(() => {})

export function useInternetOnEntry(enabled: boolean) {
  const [offline, setOffline] = useState(false)

  useEffect(() => {
    if (isStarted || !enabled) return
    isStarted = true
    void internetEntryStep().then(setOffline)
  }, [enabled])

  const dismiss = () => setOffline(false)
  const openSettings = () => {
    dismiss()
    void openNetworkSettings()
  }
  return { offline, openSettings, dismiss }
}
