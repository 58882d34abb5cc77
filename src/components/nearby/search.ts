import { shallow } from 'zustand/shallow'
import { bleManager, isBluetoothOn } from '@/ble/radio/adapter'
import { scanIssue } from '@/ble/radio/permissions'
import type { BleIssue } from '@/ble/radio/proximity-error'
import { onScanHearing } from '@/ble/radio/scan-slot'
import { appState, type Unsubscribe } from '@/platform'

/** As long as the phone listens: everything that advertises itself is heard by then. */
const SEARCH_MS = 12_000

/** Listens for one kind of device until it is stopped, after asking for what the phone doesn't allow yet. */
export type NearbyScan<Device> = (
  onFound: (device: Device) => void,
  onError: (issue: BleIssue | 'scan_error') => void,
) => Unsubscribe

export interface Nearby<Device> {
  /**
   * `waiting` until the phone listens: for an answer about permissions, or for its radio. `done` after a whole search,
   * whatever it has found; the others tell why there was none.
   */
  status: 'waiting' | 'searching' | 'done' | 'off' | 'denied' | 'failed'
  /** In the order in which they were first heard, each as heard last. */
  found: Device[]
}

export const NOTHING_YET: Nearby<never> = { status: 'waiting', found: [] }

interface NearbyListener<Device> {
  /** Each search begins with nothing found. */
  onStart(): void
  onNews(nearby: Nearby<Device>): void
}

/**
 * Searches now, and again when the app or Bluetooth comes back. In the background the phone would listen on, but the
 * app's timers stand still: there the search ends.
 */
export function searchNearby<Device extends { id: string }>(
  scan: NearbyScan<Device>,
  { onStart, onNews }: NearbyListener<Device>,
) {
  let nearby: Nearby<Device> = NOTHING_YET
  /** Changes with each begin and end: what an earlier search brings late is no news. */
  let turn = 0
  let isGoing = false
  /** Whether the phone may ask for what it lacks: at first and at a press, not at the return from a question. */
  let mayAsk = true
  let stopScan: Unsubscribe | undefined
  let timer: ReturnType<typeof setTimeout> | undefined

  function tell(news: Partial<Nearby<Device>>) {
    nearby = { ...nearby, ...news }
    onNews(nearby)
  }

  function add(device: Device) {
    const { found } = nearby
    const known = found.find(({ id }) => id === device.id)
    if (!known) tell({ found: [...found, device] })
    else if (!shallow(known, device)) tell({ found: found.map(other => (other === known ? device : other)) })
  }

  function end(status?: Nearby<Device>['status']) {
    turn++
    isGoing = false
    clearTimeout(timer)
    const stop = stopScan
    stopScan = undefined
    stop?.()
    if (status) tell({ status })
  }

  const fail = (issue: BleIssue | 'scan_error') => end(issue === 'permission_denied' ? 'denied' : 'failed')

  async function begin() {
    end()
    isGoing = true
    const own = turn
    const isOn = await isBluetoothOn()
    const issue = mayAsk ? undefined : await scanIssue()
    if (own !== turn) return
    if (!isOn) return end('off')
    if (issue) return fail(issue)
    mayAsk = false
    onStart()
    tell(NOTHING_YET)
    stopScan = scan(
      device => own === turn && add(device),
      error => own === turn && fail(error),
    )
  }

  const stops = [
    onScanHearing(isHearing => {
      if (!stopScan) return
      clearTimeout(timer)
      tell({ status: isHearing ? 'searching' : 'waiting' })
      if (isHearing) timer = setTimeout(() => end('done'), SEARCH_MS)
    }),
    appState.subscribe(state => {
      if (state === 'active') !isGoing && void begin()
      else if (nearby.status === 'searching') end()
    }),
    bleManager().onStateChange(state => {
      if (state === 'PoweredOff') end('off')
      else if (state === 'PoweredOn' && nearby.status === 'off') void begin()
    }),
  ]
  void begin()

  return {
    again() {
      mayAsk = true
      void begin()
    },
    stop() {
      for (const stop of stops) stop()
      end()
    },
  }
}
