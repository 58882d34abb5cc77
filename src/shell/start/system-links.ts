import { setBeforeReload } from '@/core/update-policy/bundle'
import { savedRecord } from '@/lib/saved-record'
import { waitWithin } from '@/lib/wait-within'
import { appState, systemPages } from '@/platform'
import { noteUnlockLink, unansweredLink } from '@/services/requests/unlock-links'
import { hasOpenRequest } from '@/services/requests/unlock-requests'

/** The pages that open a door at once. */
const UNLOCK_PAGE = /(^|\/)(near-)?unlock\/?$/

/** Where the app opens by its icon. */
const NO_PAGE = /^(\w+:)?\/*$/
/** Somebody may stand before a door meanwhile, but a phone that never answers must not keep the app from starting. */
const LINK_WAIT_MS = 3000

/** By then the app has started again. A link that comes later is another one. */
const RELOAD_MS = 20_000

/** When the app last reloaded with nothing left to do for a link. */
const reloadedAt = savedRecord('links.reloadedAt', stored =>
  typeof stored === 'number' ? stored : undefined,
)

// Android hands the last link over again when the app has reloaded. Its addresses don't tell: a shortcut sends the same
// one each time. A request that the reload has cut off is to be made again.
setBeforeReload(async () => {
  if (!unansweredLink() && !hasOpenRequest()) await reloadedAt.write(Date.now())
})

interface SystemLink {
  path: string
  /** The app starts with it. */
  initial: boolean
}

/** Has the first word on links from outside. */
export async function redirectSystemPath({ path, initial }: SystemLink): Promise<string> {
  if (initial && NO_PAGE.test(path)) {
    // The router has waited for the link no longer than a moment, and a slow phone is still busy with the start.
    const link = await waitWithin(systemPages.startLink(), LINK_WAIT_MS).catch(() => undefined)
    if (!link?.completed || !link.value || NO_PAGE.test(link.value)) return path
    return redirectSystemPath({ path: link.value, initial })
  }
  const [page = '', query] = path.split(/[?#]/)
  const isUnlockPage = UNLOCK_PAGE.test(page)
  // What became of a door's link is known. Any other page may have been cut off by the reload before it showed, but not
  // while the app was in the background.
  const mayBeOld = isUnlockPage || appState.current() === 'background'
  if (initial && mayBeOld && (await isHandedOverAgain())) return '/'
  if (!isUnlockPage) return path
  const id = new URLSearchParams(query).get('id')
  const link = noteUnlockLink(id)
  return `${page}?${new URLSearchParams(id === null ? { link } : { id, link })}`
}

async function isHandedOverAgain(): Promise<boolean> {
  const at = await reloadedAt.read().catch(() => undefined)
  if (at === undefined) return false
  void reloadedAt.clear().catch(() => {})
  return Math.abs(Date.now() - at) < RELOAD_MS
}
