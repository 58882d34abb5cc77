import { useEffect, useState } from 'react'
import { type BluetoothOnResult, ensureBluetoothOn, isBluetoothOn } from '@/ble/radio/adapter'
import { hasBlePermissions, requestBlePermissions } from '@/ble/radio/permissions'
import { useAppUnlocked } from '@/core/session/app-lock'
import { appState, facts, systemPages } from '@/platform'
import { useSettings } from '@/settings/settings-store'

/** Once in each run of the app. */
let isStarted = false
/** None until the app has asked for Bluetooth to be on. */
let lastPower: BluetoothOnResult | undefined

const isUnlocked = () => useAppUnlocked.getState().unlocked

async function askForPower() {
  // Until the answer is there, a return to the app doesn't ask again.
  lastPower = 'off'
  lastPower = await ensureBluetoothOn()
}

/** Asks for the permission, once for each installation, and for Bluetooth to be on. */
export async function bluetoothEntryStep(): Promise<'blocked' | undefined> {
  if (facts.IS_WEB) return undefined
  if (!(await hasBlePermissions())) {
    const { bleEntryAsk, setBleEntryAsk } = useSettings.getState()
    if (bleEntryAsk !== 'none') return bleEntryAsk === 'blocked' ? 'blocked' : undefined
    setBleEntryAsk('asked')
    const answer = await requestBlePermissions()
    if (answer === 'blocked') setBleEntryAsk('blocked')
    if (answer !== 'granted') return answer === 'blocked' ? 'blocked' : undefined
  }
  await askForPower()
  return lastPower === 'unauthorized' ? 'blocked' : undefined
}

/** Asks again when Bluetooth was switched off while the app was away, but not somebody who left it off when asked. */
export async function recheckBluetoothOnResume(): Promise<void> {
  if (lastPower === undefined || !isUnlocked()) return
  if (await isBluetoothOn()) lastPower = 'on'
  else if (lastPower === 'on' && isUnlocked()) await askForPower()
}

/** Runs the entry step as soon as the person has the app before them. */
export function useBluetoothOnEntry(ready: boolean) {
  const unlocked = useAppUnlocked(lock => lock.unlocked)
  const [settled, setSettled] = useState(isStarted)
  const [blocked, setBlocked] = useState(false)

  useEffect(() => {
    if (isStarted || !ready || !unlocked) return
    const start = () => {
      if (isStarted || appState.current() !== 'active') return
      isStarted = true
      bluetoothEntryStep()
        .then(outcome => setBlocked(outcome === 'blocked'), ignore)
        .then(() => setSettled(true))
    }
    start()
    return appState.subscribe(start)
  }, [ready, unlocked])

  useEffect(() => {
    if (!unlocked) return
    const recheck = () => void recheckBluetoothOnResume().catch(ignore)
    recheck()
    return appState.subscribe(state => state === 'active' && recheck())
  }, [unlocked])

  const dismiss = () => setBlocked(false)
  const openSettings = () => {
    dismiss()
    systemPages.openAppSettings().catch(ignore)
  }
  return { blocked, settled, openSettings, dismiss }
}

/** Nobody waits for Bluetooth here: whoever opens a door is told what is missing. */
const ignore = () => {}
