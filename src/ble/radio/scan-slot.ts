import type { Advertisement, BleStackError } from '@/platform'
import { bleManager } from './adapter'

export type ScanListener = (error: BleStackError | null, found: Advertisement | null) => void

/** Ends a scan. `live` tells whether the scan still holds the slot, running or suspended. */
export type StopScan = (() => void) & { live: () => boolean }

interface Scan {
  listener: ScanListener
  allowDuplicates: boolean
  isSuspended: boolean
  /** Set while the scan waits for its turn to start. */
  timer?: ReturnType<typeof setTimeout>
}

/** Android silently mutes an app that starts more scans than this in the window. */
const MAX_STARTS = 5
const START_WINDOW_MS = 30_000

/** The phone runs one scan at a time; a new one takes the slot from the one before. */
let current: Scan | undefined
const starts: number[] = []

export function startScan(listener: ScanListener, { allowDuplicates = false } = {}): StopScan {
  if (current) halt(current)
  const scan: Scan = { listener, allowDuplicates, isSuspended: false }
  current = scan
  run(scan)
  const stop = () => {
    if (current !== scan) return
    halt(scan)
    current = undefined
  }
  return Object.assign(stop, { live: () => current === scan })
}

/** Silences the running scan while the radio is needed for something else. The answer resumes it, if it is still there. */
export function suspendScan(): () => void {
  const scan = current
  if (!scan) return () => {}
  halt(scan)
  scan.isSuspended = true
  let isResumed = false
  return () => {
    if (isResumed) return
    isResumed = true
    if (current !== scan || !scan.isSuspended) return
    scan.isSuspended = false
    run(scan)
  }
}

function run(scan: Scan) {
  const now = performance.now()
  const fifthLast = starts.at(-MAX_STARTS)
  const wait = fifthLast === undefined ? 0 : fifthLast + START_WINDOW_MS - now
  if (wait > 0) {
    scan.timer = setTimeout(() => run(scan), wait)
    return
  }
  starts.push(now)
  if (starts.length > MAX_STARTS) starts.shift()
  bleManager().startScan({ allowDuplicates: scan.allowDuplicates }, (error, found) => {
    if (current === scan && !scan.isSuspended) scan.listener(error, found)
  })
}

function halt(scan: Scan) {
  clearTimeout(scan.timer)
  if (!scan.isSuspended) bleManager().stopScan()
}
