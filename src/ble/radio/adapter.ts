import { type AdapterState, type BleCentral, ble, systemPages, type Unsubscribe } from '@/platform'
import { withTimeout } from './with-timeout'

export type BluetoothOnResult = 'on' | 'off' | 'unauthorized' | 'unsupported'

const SETTLE_MS = 15_000

let isInUse = false
let powerListener: ((on: boolean) => void) | undefined
let stopPowerWatch: Unsubscribe | undefined

/** The phone's radio. Its first user wakes it, so that a start of the app doesn't. */
export function bleManager(): BleCentral {
  if (!isInUse) {
    isInUse = true
    watchPower()
  }
  return ble
}

/** Every phone that this app runs on has a radio. */
export const isBleAvailable = () => true

/** False also when the phone doesn't tell. */
export const isBluetoothOn = (): Promise<boolean> =>
  withTimeout(bleManager().state(), 'adapter state').then(
    state => state === 'PoweredOn',
    () => false,
  )

/** The one listener that is told when Bluetooth goes on or off. */
export function setBluetoothPowerListener(listener: (on: boolean) => void): void {
  powerListener = listener
  if (isInUse) watchPower()
}

function watchPower() {
  if (!powerListener || stopPowerWatch) return
  const tell = (state: AdapterState) => {
    if (state === 'PoweredOn') powerListener?.(true)
    else if (state !== 'Unknown' && state !== 'Resetting') powerListener?.(false)
  }
  try {
    stopPowerWatch = ble.onStateChange(tell)
  } catch {
    return
  }
  ble.state().then(tell, () => {})
}

/** Asks the system to switch Bluetooth on when it is off, without waiting for the answer. */
export async function ensureBluetoothOn(): Promise<BluetoothOnResult> {
  const state = await settledState()
  if (state === 'PoweredOn') return 'on'
  if (state === 'Unauthorized') return 'unauthorized'
  if (state === 'Unsupported') return 'unsupported'
  if (state === 'PoweredOff') {
    systemPages.sendIntent('android.bluetooth.adapter.action.REQUEST_ENABLE').catch(() => {})
  }
  return 'off'
}

async function settledState(): Promise<AdapterState> {
  let stop: Unsubscribe | undefined
  let timer: ReturnType<typeof setTimeout> | undefined
  try {
    return await new Promise(resolve => {
      const tell = (state: AdapterState) => {
        if (state !== 'Unknown' && state !== 'Resetting') resolve(state)
      }
      stop = bleManager().onStateChange(tell)
      timer = setTimeout(() => resolve('Unknown'), SETTLE_MS)
      ble.state().then(tell, () => resolve('Unsupported'))
    })
  } catch {
    return 'Unsupported'
  } finally {
    stop?.()
    clearTimeout(timer)
  }
}
