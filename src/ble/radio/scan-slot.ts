import type { Advertisement, BleStackError, Unsubscribe } from '@/platform'
import { bleManager } from './adapter'

export type ScanListener = (error: BleStackError | null, found: Advertisement | null) => void

/** Ends a scan. `live` tells whether the scan still holds the slot: running, suspended or waiting for a search. */
export type StopScan = (() => void) & { live: () => boolean }

interface Scan {
  listener: ScanListener
  allowDuplicates: boolean
  /** The phone reports only devices that offer one of these. */
  services?: string[]
  /** The phone begins to listen. */
  onStart?(): void
}

/** Android silently mutes an app that starts more scans than this in 30 s, counted from a moment after our call. */
const MAX_STARTS = 5
const START_WINDOW_MS = 31_000

/** The scan that holds the slot; a new one takes it from the one before. */
let current: Scan | undefined
/** The scan that each user of the radio has silenced. */
const silenced = new Map<symbol, Scan>()
/** Who looks for one device. They come first: the scan in the slot waits until none is left. */
const searchers = new Set<ScanListener>()
/** Hears repeats, so that one who joins late isn't left out. */
const search: Scan = {
  listener: (error, found) => {
    for (const listener of [...searchers]) listener(error, found)
  },
  allowDuplicates: true,
}

/** Who looks for a kind of device by its service, in turn after the others. */
const serviceSearches = new Set<Scan>()

const freed = new Set<() => void>()
const hearing = new Set<(isHearing: boolean) => void>()

/** What the phone runs, or will when its turn comes: it can do one scan at a time. */
let running: Scan | undefined
let turn: ReturnType<typeof setTimeout> | undefined
const starts: number[] = []

export function startScan(listener: ScanListener, { allowDuplicates = false } = {}): StopScan {
  const scan: Scan = { listener, allowDuplicates }
  current = scan
  follow()
  const stop = () => {
    if (current !== scan) return
    current = undefined
    follow()
    for (const tell of [...freed]) tell()
  }
  return Object.assign(stop, { live: () => current === scan })
}

export const isScanSlotFree = () => current === undefined

/** Whether the scan in the slot is silenced. */
export const isScanSuspended = () => current !== undefined && [...silenced.values()].includes(current)

export function onScanSlotFree(listener: () => void): Unsubscribe {
  freed.add(listener)
  return () => freed.delete(listener)
}

/**
 * Told when the phone begins to listen for the scan in the slot, and when it ceases to: others may need the radio, and a
 * scan that Android would mute waits for half a minute.
 */
export function onScanHearing(listener: (isHearing: boolean) => void): Unsubscribe {
  hearing.add(listener)
  return () => hearing.delete(listener)
}

/**
 * Silences the scan in the slot while the radio is needed for something else. The answer resumes it, if it is still
 * there and nobody else needs the radio.
 */
export function suspendScan(): () => void {
  const scan = current
  if (!scan) return () => {}
  const user = Symbol()
  silenced.set(user, scan)
  follow()
  return () => {
    silenced.delete(user)
    follow()
  }
}

/** Lets the scan in the slot go on, whoever has silenced it. */
export function listenOn(): void {
  silenced.clear()
  follow()
}

/** Looks for one device, beside others who do. Answers how to stop. */
export function startSearch(listener: ScanListener): () => void {
  searchers.add(listener)
  follow()
  return () => {
    searchers.delete(listener)
    follow()
  }
}

/** Looks for devices that offer a service. `onStart` tells when the phone begins to listen. Answers how to stop. */
export function startServiceSearch(service: string, listener: ScanListener, onStart: () => void): () => void {
  const scan: Scan = { listener, allowDuplicates: true, services: [service], onStart }
  serviceSearches.add(scan)
  follow()
  return () => {
    serviceSearches.delete(scan)
    follow()
  }
}

/** How long a search that begins now waits until the phone listens. */
export const searchDelay = () => (running === search && !turn ? 0 : startDelay())

function startDelay(): number {
  // By the wall clock: the other one stands still while the phone sleeps.
  const sinceFifthLast = Date.now() - (starts.at(-MAX_STARTS) ?? 0)
  return sinceFifthLast >= 0 ? Math.max(0, START_WINDOW_MS - sinceFifthLast) : 0
}

/** Makes the phone run the scan whose turn it is. */
function follow() {
  const [serviceSearch] = serviceSearches
  const wanted = searchers.size > 0 ? search : (serviceSearch ?? (isScanSuspended() ? undefined : current))
  if (wanted === running) return
  if (turn) clearTimeout(turn)
  else if (running) bleManager().stopScan()
  turn = undefined
  running = wanted
  tellHearing(false)
  if (wanted) run(wanted)
}

function tellHearing(isHearing: boolean) {
  for (const tell of [...hearing]) tell(isHearing)
}

function run(scan: Scan) {
  const delay = startDelay()
  turn = delay > 0 ? setTimeout(() => run(scan), delay) : undefined
  if (turn) return
  starts.push(Date.now())
  if (starts.length > MAX_STARTS) starts.shift()
  const { allowDuplicates, services } = scan
  bleManager().startScan({ allowDuplicates, services }, (error, found) => {
    if (running === scan) scan.listener(error, found)
  })
  if (scan === current) tellHearing(true)
  scan.onStart?.()
}
