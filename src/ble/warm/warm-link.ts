import { stopwatch } from '@/lib/deadline'
import { repeat } from '@/lib/repeat'
import { safely } from '@/lib/safely'
import { appState, type BleDevice, type Unsubscribe } from '@/platform'
import { sameHub } from '@/protocol/gatt'
import { disconnectDevice } from '../connect/connections'
import { withTimeout } from '../radio/with-timeout'
import { hasRssiSink, tellDoor, tellRssi } from './hub-listeners'

/** A command that was signed ahead of time over the hub's next nonce. It can be sent once. */
export interface PresignedCommand {
  publicKeyRaw: Uint8Array
  sig: Uint8Array
  cmd?: Uint8Array
  /** The three together as the radio takes them, so that the end of a hold has nothing left to do. */
  payload: string
}

/** The one connection that stays open for a while after its last use, so that the next command goes out at once. */
export interface WarmLink {
  readonly hubId: string
  readonly device: BleDevice
  readonly releaseListeners: Set<() => void>
  readonly onRssi?: (rssi: number) => void
  /** The link ends then, however much it is used. */
  readonly hardExpiry: number
  /** How long ago it was opened, or a finger touched one of the hub's controls. */
  sinceAsked: () => number
  /** Nobody needs the link any more, but it is lent: it ends with the loan. */
  isDropped?: boolean
  presigned?: PresignedCommand
  /** The latest nonce to sign ahead over, which may still be on its way. */
  nonce?: Promise<Uint8Array>
  infoText?: string
  /** Stops the feed of the hub's door. */
  doorSub?: Unsubscribe
  /** Who uses the link now. Everybody else keeps off: no polls, and no end while a command is on its way. */
  busy?: WarmLoan
  sub?: Unsubscribe
  stopWatch?: Unsubscribe
  ttlTimer?: ReturnType<typeof setTimeout>
  stopRssi?: Unsubscribe
}

export interface WarmLoan {
  readonly warm: WarmLink
  readonly device: BleDevice
  readonly ended: Promise<void>
  readonly end: () => void
}

const TTL_MS = 12_000
const RSSI_POLL_MS = 2000

let current: WarmLink | undefined

export const isWarm = (link: WarmLink) => link === current
export const anyWarmLink = () => current
/** The warm link, when it is to that hub. */
export const warmLinkTo = (hubId: string) => (current && sameHub(current.hubId, hubId) ? current : undefined)
export const hasWarmLink = (hubId: string) => warmLinkTo(hubId) !== undefined
/** The warm link, when it is this connection. */
export const warmLinkOver = (device: BleDevice) => (current?.device === device ? current : undefined)

/** Makes a connection the warm link. The caller has seen that there is none, and arms or lends the link. */
export function makeWarm(
  hubId: string,
  device: BleDevice,
  onRssi?: (rssi: number) => void,
  hardExpiry = Number.POSITIVE_INFINITY,
): WarmLink {
  const link: WarmLink = {
    hubId,
    device,
    releaseListeners: new Set(),
    onRssi,
    hardExpiry,
    sinceAsked: stopwatch(),
  }
  current = link
  link.sub = device.onDisconnected(() => {
    if (isWarm(link)) releaseWarm(true)
  })
  // In the background timers stand still: the link would stay open for hours, and keep other phones out.
  link.stopWatch = appState.subscribe(state => {
    if (state === 'background') endWarm()
  })
  return link
}

/** Counts as a use: the link lives on from now. While it is lent, only the end of the loan counts. */
export function rearmWarm(link: WarmLink): void {
  if (!isWarm(link) || link.busy) return
  if (link.isDropped || appState.current() === 'background') {
    releaseWarm()
    return
  }
  clearTimeout(link.ttlTimer)
  const now = Date.now()
  link.ttlTimer = setTimeout(() => releaseWarm(), Math.max(0, Math.min(now + TTL_MS, link.hardExpiry) - now))
  if (link.onRssi || hasRssiSink()) link.stopRssi ??= repeat(() => pollRssi(link), RSSI_POLL_MS)
}

function rest(link: WarmLink) {
  clearTimeout(link.ttlTimer)
  link.stopRssi?.()
  link.stopRssi = undefined
}

async function pollRssi(link: WarmLink) {
  const rssi = await link.device.readRssi()
  if (!isWarm(link)) return
  if (link.onRssi) link.onRssi(rssi)
  else tellRssi(link.hubId, rssi)
}

/** Lends the warm link to one user at a time; undefined when there is none to that hub. */
export async function borrowWarm(hubId: string): Promise<WarmLoan | undefined> {
  const warm = warmLinkTo(hubId)
  if (!warm) return undefined
  while (warm.busy) await withTimeout(warm.busy.ended, 'warm connection')
  return isWarm(warm) ? lend(warm) : undefined
}

/** For callers who have seen that nobody uses the link. */
export function lend(warm: WarmLink): WarmLoan {
  rest(warm)
  let end = () => {}
  const ended = new Promise<void>(resolve => {
    end = resolve
  })
  const loan = { warm, device: warm.device, ended, end }
  warm.busy = loan
  return loan
}

export function returnWarm(loan: WarmLoan, keep: boolean): void {
  const { warm } = loan
  if (warm.busy !== loan) return
  warm.busy = undefined
  loan.end()
  if (keep) rearmWarm(warm)
  else releaseWarm()
}

/** Ends the warm link, whatever hub it is to. */
export function releaseWarm(alreadyDisconnected = false): void {
  const link = current
  if (!link) return
  current = undefined
  rest(link)
  if (link.doorSub) {
    link.doorSub()
    tellDoor(link.hubId, null, false)
  }
  link.sub?.()
  link.stopWatch?.()
  if (!alreadyDisconnected) disconnectDevice(link.device).catch(() => {})
  const loan = link.busy
  link.busy = undefined
  loan?.end()

  const released = [...link.releaseListeners]
  link.releaseListeners.clear()
  for (const tell of released) safely(tell)
}

/** Ends the warm link as soon as nobody uses it: it may carry the command to a door. */
export function endWarm(): void {
  if (current?.busy) current.isDropped = true
  else releaseWarm()
}

export function keepWarm(hubId: string): void {
  const link = warmLinkTo(hubId)
  if (!link) return
  link.isDropped = false
  rearmWarm(link)
}
