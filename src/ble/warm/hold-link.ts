import { deadlineIn } from '@/lib/deadline'
import { appState } from '@/platform'
import { sameHub } from '@/protocol/gatt'
import { scanIssue } from '../radio/permissions'
import { suspendScan } from '../radio/scan-slot'
import { anyWarmLink, hasWarmLink, keepWarm } from './warm-link'
import { dropWarm, prewarm } from './warm-up'

/** The page's way in is over by then: its animation stays smooth. */
const ARRIVED_MS = 400

/** How many hold a link: the first to end must not take it from the others. */
let holders = 0

/** A link makes way for another hub so long after somebody has asked for it. */
const TURN_MS = 12_000

/** For a hub that waits for its turn. A link can stay open for hours: each word of a door that is told over it counts as a use. */
export function passLinkOn(hubId: string): void {
  const link = anyWarmLink()
  if (link && !sameHub(link.hubId, hubId) && holders === 0 && link.sinceAsked() >= TURN_MS) dropWarm()
}

export interface HeldLink {
  /** Somebody is still at work: the window begins anew. */
  renew(): void
  letGo(): void
}

/**
 * Keeps the link to a hub open for a page that waits for what the hub has to tell, for `windowMs` after each return to the
 * app.
 */
export function holdLink(hubId: string, everyMs: number, windowMs: number): HeldLink {
  holders++
  let isOver = deadlineIn(windowMs)
  const renew = () => {
    isOver = deadlineIn(windowMs)
  }
  let hasTried = false
  const warm = async () => {
    // Whoever has refused Bluetooth, or to switch on the location for a search, is asked once, not at each try.
    const issue = hasTried ? await scanIssue() : undefined
    if (issue === 'permission_denied' || isOver() || appState.current() !== 'active') return
    if (hasWarmLink(hubId)) return keepWarm(hubId)
    hasTried = true
    const resumeScan = suspendScan()
    void prewarm(hubId, { insists: true, directOnly: issue === 'location_off' }).finally(resumeScan)
  }
  const first = setTimeout(warm, ARRIVED_MS)
  const timer = setInterval(warm, everyMs)
  // The link has ended with the app's way to the background.
  const stop = appState.subscribe(state => {
    if (state !== 'active') return
    renew()
    void warm()
  })
  const letGo = () => {
    isOver = () => true
    clearTimeout(first)
    clearInterval(timer)
    stop()
    if (--holders === 0) dropWarm()
  }
  return { renew, letGo }
}
