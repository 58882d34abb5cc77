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

/** Android silently mutes an app that starts more scans than this in 30 s, counted from a moment after our call. */
const MAX_STARTS = 5
const START_WINDOW_MS = 31_000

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

/** How long a scan that is started now waits for its turn. */
export function scanDelay(): number {
  // By the wall clock: the other one stands still while the phone sleeps.
  const sinceFifthLast = Date.now() - (starts.at(-MAX_STARTS) ?? 0)
  return sinceFifthLast >= 0 ? Math.max(0, START_WINDOW_MS - sinceFifthLast) : 0
}

function run(scan: Scan) {
  const delay = scanDelay()
  if (delay > 0) {
    scan.timer = setTimeout(() => run(scan), delay)
    return
  }
  starts.push(Date.now())
  if (starts.length > MAX_STARTS) starts.shift()
  bleManager().startScan({ allowDuplicates: scan.allowDuplicates }, (error, found) => {
    if (current === scan && !scan.isSuspended) scan.listener(error, found)
  })
}

function halt(scan: Scan) {
  clearTimeout(scan.timer)
  if (!scan.isSuspended) bleManager().stopScan()
}
