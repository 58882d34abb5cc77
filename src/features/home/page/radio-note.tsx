import { useEffect, useState } from 'react'
import { ensureBluetoothOn, hasBlePermissions, requestBlePermissions } from '@/ble/ble-index'
import { onBlePermissionsGranted } from '@/ble/ble-link'
import { useT } from '@/i18n/i18n'
import { appState, systemPages } from '@/platform'
import { useStore } from '@/store/device-store'
import { NotePill } from './note-pill'

/** What keeps the phone from hearing the hubs, and the way to change that. */
export function RadioNote() {
  const { t } = useT()
  const isOn = useStore(state => state.bleOn)
  const isAllowed = useIsAllowed()
  if (!isAllowed)
    return (
      <NotePill
        icon="bluetooth-outline"
        text={t('ble.entry.blockedTitle')}
        onPress={() => void askForPermission()}
      />
    )
  if (!isOn)
    return (
      <NotePill
        icon="bluetooth-outline"
        text={t('unlock.err.btOff')}
        onPress={() => void ensureBluetoothOn()}
      />
    )
  return null
}

function useIsAllowed() {
  const [isAllowed, setAllowed] = useState(true)
  useEffect(() => {
    const look = () => void hasBlePermissions().then(setAllowed)
    look()
    const stops = [onBlePermissionsGranted(look), appState.subscribe(look)]
    return () => {
      for (const stop of stops) stop()
    }
  }, [])
  return isAllowed
}

/** Once the phone doesn't put the question any more, only its settings help. */
async function askForPermission() {
  if ((await requestBlePermissions()) === 'blocked') await systemPages.openAppSettings()
}
