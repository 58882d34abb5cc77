import { holdOtaReload, setBeforeReload } from '@/core/update-policy/bundle'
import { savedRecord } from '@/lib/saved-record'
import { waitWithin } from '@/lib/wait-within'
import { appState, systemPages, updates } from '@/platform'
import { noteUnlockLink, UNLOCK_HOLD_MS, unansweredLink } from '@/services/requests/unlock-links'
import { hasOpenRequest } from '@/services/requests/unlock-requests'

/** The pages that open a door at once. */
const UNLOCK_PAGE = /(^|\/)(near-)?unlock\/?$/

/** Where the app opens by its icon. */
const NO_PAGE = /^(\w+:)?\/*$/
/** Somebody may stand before a door meanwhile, but a phone that never answers must not keep the app from starting. */
const LINK_WAIT_MS = 3000

/** When a reload has cut off what a link had asked for; 0 when nothing was left to do. */
const cutOffAt = savedRecord('links.cutOffAt', stored => (typeof stored === 'number' ? stored : undefined))
setBeforeReload(() => cutOffAt.write(unansweredLink() || hasOpenRequest() ? Date.now() : 0))

/**
 * Android hands the last link over again when the app has reloaded: hours later if the phone fell asleep meanwhile. Its
 * address doesn't tell, as a shortcut sends the same one each time.
 */
let isHandedOverAgain = updates.hasReloaded

interface SystemLink {
  path: string
  /** The app starts with it. */
  initial: boolean
}

/** Has the first word on links from outside. */
export async function redirectSystemPath({ path: told, initial }: SystemLink): Promise<string> {
  const mayBeOld = initial && isHandedOverAgain
  if (initial) isHandedOverAgain = false
  let path = told
  if (initial && NO_PAGE.test(told)) {
    // The router has waited for the link no longer than a moment, and a slow phone is still busy with the start.
    const link = await waitWithin(systemPages.startLink(), LINK_WAIT_MS).catch(() => undefined)
    if (link?.completed && link.value) path = link.value
  }
  const [page = '', query] = path.split(/[?#]/)
  const isUnlockPage = UNLOCK_PAGE.test(page)
  // What became of a door's link is known. Any other page may have been cut off by the reload before it showed, but not
  // while the app was in the background.
  if (mayBeOld && (isUnlockPage || appState.current() === 'background') && !(await isStillWanted()))
    return '/'
  if (!isUnlockPage) return path
  // Somebody stands before a door: a reload would keep them waiting, or come between the command and its answer.
  if (initial) setTimeout(holdOtaReload('unlock'), UNLOCK_HOLD_MS)
  const id = new URLSearchParams(query).get('id')
  const link = noteUnlockLink(id)
  return `${page}?${new URLSearchParams(id === null ? { link } : { id, link })}`
}

async function isStillWanted(): Promise<boolean> {
  const at = await cutOffAt.read().catch(() => undefined)
  return at !== undefined && Math.abs(Date.now() - at) < UNLOCK_HOLD_MS
}
