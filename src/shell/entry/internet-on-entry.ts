import { useEffect, useState } from 'react'
import { isLeaseFresh } from '@/core/keys/unlock-lease'
import { isOnline } from '@/core/session/connectivity'
import { facts, systemPages } from '@/platform'
import { useStore } from '@/store/device-store'

/** Once in each run of the app. */
let isStarted = false

/** Whoever has doors may stand in front of one, which opens over Bluetooth; Home says that the phone is offline. */
const opensDoors = () => isLeaseFresh() && useStore.getState().modules.length > 0

/** Whether the phone surely lacks the internet that it needs. A browser leads to no settings that would help. */
export const internetEntryStep = async () => !facts.IS_WEB && !opensDoors() && (await isOnline()) === false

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
