import { appState, type Unsubscribe } from '@/platform'
import { bleManager } from './adapter'
import { onBlePermissionsAnswered } from './permissions'
import { isScanSlotFree, isScanSuspended, onScanSlotFree, type StopScan } from './scan-slot'
import { startProximityScan } from './scans'

/** Android quietly mutes a scan that has run for ten minutes. */
const RENEW_MS = 5 * 60_000

/**
 * Reports the named hubs for as long as somebody wants to hear them, but only in the foreground. Any other scan may take
 * the slot. This one goes on as soon as it can: when the slot is free again, Bluetooth is back, or the app is.
 */
export function keepScanning(
  names: string[],
  onSighting: (hubId: string, rssi: number) => void,
): Unsubscribe {
  let scan: StopScan | undefined
  let hasFailed = false

  function begin() {
    if (hasFailed || appState.current() !== 'active' || !isScanSlotFree()) return
    scan = startProximityScan(names, onSighting, () => {
      hasFailed = true
      scan?.()
    })
  }
  function tryAgain() {
    hasFailed = false
    begin()
  }

  const renewal = setInterval(() => {
    // A silenced scan starts afresh by itself; a new one would disturb what silenced it.
    if (isScanSuspended()) return
    if (scan?.live()) scan()
    else tryAgain()
  }, RENEW_MS)
  const stops = [
    () => clearInterval(renewal),
    onScanSlotFree(begin),
    onBlePermissionsAnswered(isGranted => isGranted && tryAgain()),
    bleManager().onStateChange(state => state === 'PoweredOn' && tryAgain()),
    appState.subscribe(state => (state === 'active' ? tryAgain() : scan?.())),
  ]
  begin()
  return () => {
    for (const stop of stops) stop()
    scan?.()
  }
}
