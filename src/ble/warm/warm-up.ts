import { deadlineIn, stopwatch } from '@/lib/deadline'
import { createLimiter } from '@/lib/limiter'
import { repeat } from '@/lib/repeat'
import { safely } from '@/lib/safely'
import { appState, type BleDevice } from '@/platform'
import { sameHub } from '@/protocol/gatt'
import { disconnectDevice, openLock, refusedForFwUpdate } from '../connect/connections'
import { isConservativePhone } from '../connect/conservative-phone'
import { hubCharacteristics } from '../connect/gatt-steps'
import { suspendScan } from '../radio/scan-slot'
import { isNotFound } from '../radio/scans'
import { waitBriefly } from '../radio/with-timeout'
import { isUnlocking } from '../unlock/unlocking'
import { attachDoorFeed } from './door-feed'
import { readAndTellInfo } from './hub-report'
import { type Presign, presignOver, startPresign } from './presign'
import {
  anyWarmLink,
  borrowWarm,
  endWarm,
  isWarm,
  keepWarm,
  lend,
  makeWarm,
  rearmWarm,
  returnWarm,
  type WarmLink,
  warmLinkTo,
} from './warm-link'

export interface PrewarmOptions {
  /** Called once when the link ends, or at once when none came up. */
  onReleased?: () => void
  /** Gets the link's signal strength in place of the general receiver. */
  onRssi?: (rssi: number) => void
  presign?: Presign
  /** The command to sign ahead. */
  cmd?: Uint8Array
  /** Only connects to the remembered address; never scans. */
  directOnly?: boolean
  /** This hub is needed now: another hub's link ends for it. Else a warm-up gives way to every other connection. */
  insists?: boolean
}

/** Links of a conservative phone grow unreliable with age. */
const CONSERVATIVE_LIFE_MS = 18_000
/** What a hub says of itself grows old while its link stays open, perhaps for hours. */
const INFO_MS = 60_000
/** So long after a touch its hold is complete and the command on its way, or it was no hold. */
export const TOUCH_LASTS_MS = 2000

/** A link that is coming up, until the first reads over it are done. */
interface WarmUp {
  readonly hubId: string
  readonly done: Promise<boolean>
  readonly search: AbortController
  /**
   * - dropped: nobody wants it any more. It runs out by itself, and the next hub needn't wait for it.
   * - called back: somebody does after all. It has lost its search, and may end without a link: then another one begins.
   */
  state: 'coming up' | 'dropped' | 'called back'
  /** Why no link came up. */
  failure?: unknown
}

/** The latest warm-up. Beside one that was dropped, even if it was called back since, another hub's link may be open. */
let warming: WarmUp | undefined
/** The warm-up that runs, unless it was dropped. */
const liveWarmUp = () => (warming?.state === 'dropped' ? undefined : warming)

/** The hub whose control was touched last. */
let held: { hubId: string; isOver(): boolean } | undefined

/** Whether somebody holds a control, or has done so a moment ago. */
export const isHolding = () => held?.isOver() === false

/** Whether somebody opens a door there: nothing else may take the link from them. */
const isWanted = (hubId: string) =>
  isUnlocking(hubId) || (held?.isOver() === false && sameHub(held.hubId, hubId))

/** For somebody who wants that hub's link: the warm-up that runs for it. One that was dropped is called back. */
function claimWarmUp(hubId: string): WarmUp | undefined {
  if (!warming || !sameHub(warming.hubId, hubId)) return undefined
  if (warming.state === 'dropped') warming.state = 'called back'
  keepWarm(hubId)
  return warming
}

/**
 * For a command to that hub: waits for its warm-up. One that has searched in vain fails the command, too; another search
 * would only take as long again.
 */
export function awaitWarmUp(hubId: string): Promise<void> | undefined {
  const running = claimWarmUp(hubId)
  const other = liveWarmUp()
  // The phone makes one connect at a time: a hub that doesn't answer would hold up this one.
  if (!running && !warmLinkTo(hubId) && other && !isWanted(other.hubId)) dropWarm()
  return running?.done.then(() => {
    if (isNotFound(running.failure)) throw running.failure
  })
}

/** Nobody needs the warm link any more, nor the one that is just coming up. */
export function dropWarm(): void {
  if (warming) {
    warming.state = 'dropped'
    warming.search.abort()
  }
  endWarm()
}

/**
 * Ends the link to another hub, or its warm-up, unless somebody opens a door there. What the link still carries, such as a
 * key list, comes to its end first: answers a promise then.
 */
function dropOthers(hubId: string): Promise<void> | undefined {
  const link = anyWarmLink()
  const isInTheWay = (other?: { hubId: string }) =>
    other !== undefined && !sameHub(other.hubId, hubId) && !isWanted(other.hubId)
  if (!isInTheWay(link) && !isInTheWay(liveWarmUp())) return undefined
  dropWarm()
  return link?.busy && waitBriefly(link.busy.ended)
}

/** How often somebody has asked for a link. */
let asked = 0

/** Opens the warm link to a hub, or keeps the one that is open. Answers whether there is one; never fails. */
export async function prewarm(hubId: string, options: PrewarmOptions = {}): Promise<boolean> {
  asked++
  if (options.insists) await dropOthers(hubId)
  const link = (await ensureWarm(hubId, options)) ? warmLinkTo(hubId) : undefined
  if (link && options.onReleased) link.releaseListeners.add(options.onReleased)
  else safely(() => options.onReleased?.())
  return link !== undefined
}

/** There is only one link. */
const inTurn = createLimiter(1)

/**
 * Runs an errand over the hub's link, which is opened when there is none at all, or one that nobody needs any more: nobody
 * loses theirs for it. It ends with the errand, unless somebody else has asked for one meanwhile. Never fails.
 */
export const onErrand = (hubId: string, run: () => Promise<unknown>): Promise<void> =>
  inTurn(async () => {
    const link = anyWarmLink()
    const isFirst = (!link || link.isDropped === true) && !liveWarmUp()
    const opening = prewarm(hubId, { directOnly: true, insists: isFirst })
    const mine = asked
    if (!(await opening)) return
    await run().catch(() => {})
    if (isFirst && asked === mine) endWarm()
  })

/** Answers whether it is worth looking for the link: one hub never takes the link from another. */
function ensureWarm(hubId: string, options: PrewarmOptions): boolean | Promise<boolean> {
  if (refusedForFwUpdate(hubId)) return false
  const running = claimWarmUp(hubId)
  if (running?.state === 'called back') {
    return running.done.then(isOpen => isOpen || ensureWarm(hubId, options))
  }
  if (running) return running.done
  if (liveWarmUp()) return false
  if (anyWarmLink()) {
    keepWarm(hubId)
    return true
  }
  // The phone would cut one of the two connections for the other.
  if (isUnlocking(hubId)) return false
  const search = new AbortController()
  const done = openWarm(hubId, options, search.signal, () => mine.state === 'dropped')
    .catch(error => {
      mine.failure = error
      return false
    })
    .finally(() => {
      if (warming === mine) warming = undefined
    })
  const mine: WarmUp = { hubId, done, search, state: 'coming up' }
  warming = mine
  return done
}

async function openWarm(
  hubId: string,
  { directOnly, insists, onRssi, presign, cmd }: PrewarmOptions,
  signal: AbortSignal,
  isDropped: () => boolean,
) {
  const conservative = await isConservativePhone()
  const manner = { directOnly, waitForOthers: insists, conservative, signal }
  const device = await openLock(hubId, undefined, manner)
  if (anyWarmLink() || isDropped() || appState.current() === 'background') {
    disconnectDevice(device).catch(() => {})
    return false
  }
  const hardExpiry = conservative ? Date.now() + CONSERVATIVE_LIFE_MS : undefined
  const link = makeWarm(hubId, device, onRssi, hardExpiry)
  const loan = lend(link)
  // The phone signs while the radio reads on. Each of these may fail and leave a warm link behind.
  await Promise.allSettled([
    presign && presignOver(link, presign, cmd),
    readAndTellInfo(device, hubId),
    hubCharacteristics(device),
  ])
  returnWarm(loan, true)
  listen(link)
  return true
}

/** Hears what the hub has to tell for as long as the link is open. */
function listen(link: WarmLink) {
  if (!isWarm(link)) return
  attachDoorFeed(link)
  const read = async () => link.busy || isHolding() || readAndTellInfo(link.device, link.hubId)
  link.releaseListeners.add(repeat(read, INFO_MS))
}

/** Lets a connection that has served an unlock become the warm link; false when there is one, or another comes up. */
export function adoptWarm(hubId: string, device: BleDevice): boolean {
  if (anyWarmLink() || liveWarmUp()) return false
  const link = makeWarm(hubId, device)
  rearmWarm(link)
  listen(link)
  return true
}

/** A finger touches a hold control: by the end of the hold the link is open and the command signed. */
export function warmForTap(
  hubId: string,
  presign?: Presign,
  onRssi?: (rssi: number) => void,
  cmd?: Uint8Array,
): void {
  if (refusedForFwUpdate(hubId)) return
  asked++
  held = { hubId, isOver: deadlineIn(TOUCH_LASTS_MS) }
  const running = claimWarmUp(hubId)
  if (running?.state === 'coming up') {
    if (presign) running.done.then(isOpen => isOpen && startPresign(hubId, presign, cmd))
    return
  }
  const link = warmLinkTo(hubId)
  if (link && !running) {
    link.sinceAsked = stopwatch()
    keepWarm(hubId)
    if (presign) startPresign(hubId, presign, cmd)
    return
  }
  // There can be only one link, and the finger is here.
  const ending = dropOthers(hubId)
  // Somebody opens this door already, or another one.
  if (isUnlocking(hubId) || (anyWarmLink() && !ending)) return
  const resumeScan = suspendScan()
  const open = () => prewarm(hubId, { onRssi, presign, cmd, directOnly: true })
  const opening = ending ? ending.then(open) : open()
  opening.finally(resumeScan)
}

/** The hub's info text over the warm link, which is opened when there is none. */
export async function readInfo(
  hubId: string,
  { insists }: Pick<PrewarmOptions, 'insists'> = {},
): Promise<string | undefined> {
  if (refusedForFwUpdate(hubId)) return undefined
  if (!warmLinkTo(hubId)) {
    // Not until the link ends: a hub that tells of its door keeps it open, and the others' doors would stay shut.
    const resumeScan = suspendScan()
    if (!(await prewarm(hubId, { insists }).finally(resumeScan))) return undefined
  }
  try {
    const loan = await borrowWarm(hubId)
    if (!loan) return undefined
    return await readAndTellInfo(loan.device, hubId).finally(() => returnWarm(loan, true))
  } catch {
    return undefined
  }
}
