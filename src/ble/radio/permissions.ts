import { singleFlight } from '@/lib/single-flight'
import { facts, locationSwitch, type Permission, permissions, type Unsubscribe } from '@/platform'
import { type BleIssue, ProximityError } from './proximity-error'

export type BlePermissionAnswer = 'granted' | 'denied' | 'blocked'

/** Since Android 12 the radio has permissions of its own; before, finding devices counted as finding a place. */
const hasOwnPermissions = facts.apiLevel >= 31
const BLE_PERMISSIONS: Permission[] = hasOwnPermissions
  ? ['bluetooth-scan', 'bluetooth-connect']
  : ['fine-location']

let isGranted = false
const answerListeners = new Set<(isGranted: boolean) => void>()

/** Told what the user answers. In the phone's settings they can change their mind: then the app comes back. */
export function onBlePermissionsAnswered(listener: (isGranted: boolean) => void): Unsubscribe {
  answerListeners.add(listener)
  return () => answerListeners.delete(listener)
}

/** Never asks the user. */
export async function hasBlePermissions(): Promise<boolean> {
  if (isGranted) return true
  try {
    const granted = await Promise.all(BLE_PERMISSIONS.map(permission => permissions.check(permission)))
    isGranted = granted.every(Boolean)
  } catch {
    // Not known to be granted.
  }
  return isGranted
}

export const requestBlePermissions = async (): Promise<BlePermissionAnswer> =>
  isGranted ? 'granted' : askUser()

const askUser = singleFlight(async (): Promise<BlePermissionAnswer> => {
  const answers = await permissions.request(BLE_PERMISSIONS)
  isGranted = answers.every(answer => answer === 'granted')
  for (const tell of answerListeners) tell(isGranted)
  if (isGranted) return 'granted'
  return answers.includes('never-ask-again') ? 'blocked' : 'denied'
})

export async function ensurePermissions(): Promise<void> {
  if ((await requestBlePermissions()) !== 'granted') {
    throw new ProximityError('unavailable', 'Bluetooth permission denied', 'permission_denied')
  }
}

/** A phone that can't tell counts as on. */
export async function locationSwitchOn(askToEnable: boolean): Promise<boolean> {
  if (await locationSwitch.isOn().catch(() => true)) return true
  if (!askToEnable) return false
  return locationSwitch.turnOn().then(
    () => true,
    () => false,
  )
}

/** Old phones hear no advertisements while location is off. */
export async function ensureLocation(): Promise<void> {
  if (!hasOwnPermissions && !(await locationSwitchOn(true))) {
    throw new ProximityError('unavailable', 'location-off', 'location_off')
  }
}

/** What keeps a scan from starting. Never asks the user. */
export async function scanIssue(): Promise<BleIssue | undefined> {
  if (!(await hasBlePermissions())) return 'permission_denied'
  return hasOwnPermissions || (await locationSwitchOn(false)) ? undefined : 'location_off'
}

/** What keeps a scan from starting, after the user was asked to change it. */
export async function ensureScanReady(): Promise<BleIssue | undefined> {
  try {
    await ensurePermissions()
    await ensureLocation()
    return undefined
  } catch (error) {
    return (error instanceof ProximityError && error.issue) || 'permission_denied'
  }
}
