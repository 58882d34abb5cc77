import { deadlineIn } from '@/lib/deadline'
import type { Advertisement, Unsubscribe } from '@/platform'
import { BLE_NAME_PREFIX } from '@/protocol/gatt'
import { rememberDeviceId } from './device-addresses'
import { ensureScanReady } from './permissions'
import { type BleIssue, type KnownFailure, ProximityError, stepFailed } from './proximity-error'
import { type StopScan, searchDelay, startScan, startSearch } from './scan-slot'

const FIND_MS = 15_000
/** What a radio reports that couldn't measure the signal. As a strength it would mean: right here. */
const UNMEASURED = 127

const nameOf = (found: Advertisement) => found.localName || found.name

/** Reports every advertisement of the named hubs, with the hub id as the hub writes it. */
export function startProximityScan(
  names: Iterable<string>,
  onSighting: (hubId: string, rssi: number) => void,
  onFailed?: () => void,
): StopScan {
  const wanted = new Set(Array.from(names, name => name.toLowerCase()))
  return startScan(
    (error, found) => {
      if (error) onFailed?.()
      const name = found && nameOf(found)
      if (!name || !wanted.has(name.toLowerCase())) return
      const hubId = name.slice(BLE_NAME_PREFIX.length)
      rememberDeviceId(hubId, found.id)
      // Without a signal strength nobody can tell how near the hub is.
      if (found.rssi !== null && found.rssi !== UNMEASURED) onSighting(hubId, found.rssi)
    },
    { allowDuplicates: true },
  )
}

/** Reports every device that advertises a name. */
export function scanForDevices(
  onDevice: (name: string, manufacturerData: string | null, rssi: number | null, nativeId: string) => void,
  onError: (issue: BleIssue | 'scan_error') => void,
): () => void {
  let isStopped = false
  let stopScan: StopScan | undefined

  async function start() {
    const issue = await ensureScanReady()
    if (isStopped) return
    if (issue) return onError(issue)
    let hasFailed = false
    stopScan = startScan((error, found) => {
      if (error && !hasFailed) {
        hasFailed = true
        onError('scan_error')
      }
      const name = found && nameOf(found)
      if (name) onDevice(name, found.manufacturerData, found.rssi, found.id)
    })
  }
  void start()

  return () => {
    isStopped = true
    stopScan?.()
  }
}

/** Whether a search for a hub has ended without it. */
export const isNotFound = (error: unknown) => error instanceof ProximityError && error.why === 'not found'

/**
 * Waits for the device of that name to advertise itself. It is "not found" only after the phone has listened. Other
 * scans wait meanwhile, so a search that has become useless should be ended by its signal.
 */
export async function scanForLock(
  name: string,
  notFoundMessage: string = 'Lock not found nearby' satisfies KnownFailure,
  signal?: AbortSignal,
): Promise<Advertisement> {
  let cancel = () => {}
  let stop: Unsubscribe | undefined
  let timer: ReturnType<typeof setTimeout> | undefined
  try {
    return await new Promise((resolve, reject) => {
      const limitMs = searchDelay() + FIND_MS
      const isTimeUp = deadlineIn(limitMs)
      const notFound = () => reject(new ProximityError('failed', notFoundMessage))
      cancel = () => reject(new ProximityError('cancelled', 'search cancelled'))
      if (signal?.aborted) return cancel()
      signal?.addEventListener('abort', cancel)
      timer = setTimeout(notFound, limitMs)
      stop = startSearch((error, found) => {
        if (error) reject(stepFailed('scan', error))
        // In the background the timer stands still while the scan goes on.
        else if (isTimeUp()) notFound()
        else if (found && nameOf(found)?.toLowerCase() === name.toLowerCase()) resolve(found)
      })
    })
  } finally {
    signal?.removeEventListener('abort', cancel)
    stop?.()
    clearTimeout(timer)
  }
}
