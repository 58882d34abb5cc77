import { useEffect, useState } from 'react'
import { ensureBluetoothOn } from '@/ble/radio/adapter'
import { hasBlePermissions, onBlePermissionsAnswered, requestBlePermissions } from '@/ble/radio/permissions'
import { useT } from '@/i18n/lookup'
import { appState, systemPages } from '@/platform'
import { useSettings } from '@/settings/settings-store'
import { useStore } from '@/store/device-store'
import { NotePill } from './note-pill'

/** What keeps the phone from hearing the hubs, and the way to change that. */
export function RadioNote() {
  const { t } = useT()
  const problem = useRadioProblem()
  if (problem === 'refused')
    return (
      <NotePill
        icon="bluetooth-outline"
        text={t('ble.entry.blockedTitle')}
        onPress={() => void askForPermission()}
      />
    )
  if (problem === 'off')
    return (
      <NotePill
        icon="bluetooth-outline"
        text={t('unlock.err.btOff')}
        onPress={() => void ensureBluetoothOn()}
      />
    )
  return null
}

export function useRadioProblem(): 'refused' | 'off' | undefined {
  const isOn = useStore(state => state.bleOn)
  if (useIsRefused()) return 'refused'
  return isOn ? undefined : 'off'
}

/** Whether the person has refused Bluetooth: nobody has before the phone asks, nor while its question shows. */
function useIsRefused() {
  const [isRefused, setRefused] = useState(false)
  useEffect(() => {
    const look = async () => {
      const isAllowed = await hasBlePermissions()
      setRefused(!isAllowed && useSettings.getState().bleEntryAsk !== 'none')
    }
    void look()
    const stops = [
      onBlePermissionsAnswered(isGranted => setRefused(!isGranted)),
      appState.subscribe(state => state === 'active' && void look()),
    ]
    return () => {
      for (const stop of stops) stop()
    }
  }, [])
  return isRefused
}

/** Once the phone doesn't put the question any more, only its settings help. */
async function askForPermission() {
  if ((await requestBlePermissions()) === 'blocked') await systemPages.openAppSettings().catch(() => {})
}
