import { type KeptTables, keepKeypadTables, keptKeypadTables } from '@/ble/keypads/kept-tables'
import { askInLine } from '@/core/api/ask-in-line'
import { keypadsAPI } from '@/core/api/keypads'
import { isKeyRegistered } from '@/core/keys/unlock-key'
import { currentSession } from '@/core/session/auth-store'
import { serverNowMs } from '@/core/session/server-clock'
import { createLimiter } from '@/lib/limiter'
import { isCloudOnline } from '@/model/records/heartbeat'
import type { Module } from '@/model/records/module'
import { facts } from '@/platform'
import { HOURS_CLOCK_FRESH_MS, tellsTime } from '@/protocol/allowlist'
import type { DeviceStoreApi } from '../base/slice'
import { cachedAllowlist, fetchAllowlist, hydrateAllowlistCache, saveAllowlists } from './allowlists'

/** One hub after the other: no door waits for this. */
const inTurn = createLimiter(1)
/** Behind a slow round. It looks at the hubs only when its turn comes, so one is enough. */
let isNextWaiting = false

/**
 * Gets what hubs without network learn from phones alone: whose keys they obey and in which hours, the codes of their
 * keypads, and after a power cut the time. Where they hang, the phone may have no network either. So it asks before it is
 * there, also for hubs that it has never been at, and again where what it has would be too old to tell the time.
 *
 * Called when the server has just answered: one that can't be reached isn't asked for each hub in vain.
 */
export function fetchAhead(store: DeviceStoreApi): void {
  // A browser has no radio to bring it by.
  if (facts.IS_WEB || isNextWaiting) return
  isNextWaiting = true
  void inTurn(async () => {
    isNextWaiting = false
    // Lists from before don't have this phone's key.
    if (!isKeyRegistered()) return
    const session = currentSession()
    const isWanted = () => session === currentSession()
    await fetchLists(store, isWanted)
    await fetchCodes(store, isWanted)
  })
}

async function fetchLists(store: DeviceStoreApi, isWanted: () => boolean) {
  await hydrateAllowlistCache()
  let hasNews = false
  for (const module of store.getState().modules.filter(isListDue)) {
    const list = await askInLine(
      () => fetchAllowlist(store, module),
      () => isWanted() && isListDue(module),
    )
    hasNews ||= list !== undefined
  }
  // With their new hours: the app may end on the way.
  if (hasNews && isWanted()) saveAllowlists()
}

/** A new phone takes the newest list along also to a hub with network: that may not have got it yet. */
function isListDue(module: Module): boolean {
  const { version = 0, hours, hoursRequired, hoursUnasked } = cachedAllowlist(module.id) ?? {}
  if ((module.allowlistVersion ?? 0) > version) return true
  // Also where nobody has hours there: a hub that doesn't know the time takes no new key with an old table.
  const hasHours = hours !== undefined || Boolean(hoursRequired)
  return hasHours && !hoursUnasked && !isOnline(module) && isOld((hours?.issuedAt ?? 0) * 1000)
}

async function fetchCodes({ getState }: DeviceStoreApi, isWanted: () => boolean) {
  const modules = getState().modules.filter(module => module.keypadTableVersion && !isOnline(module))
  if (modules.length === 0) return
  const kept = await keptKeypadTables()
  const news: KeptTables = {}
  for (const { deviceId, keypadTableVersion } of modules) {
    const { version = 0, at = 0 } = kept[deviceId] ?? {}
    if (version >= (keypadTableVersion ?? 0) && !isOld(at)) continue
    // The time from before the request: the phone may sleep on the answer.
    const ask = async () => ({ at: serverNowMs(), ...(await keypadsAPI.table(deviceId)) })
    const table = await askInLine(ask, isWanted)
    if (table) news[deviceId] = table
  }
  if (Object.keys(news).length > 0 && isWanted()) keepKeypadTables({ ...kept, ...news })
}

const isOnline = ({ lastHeartbeat }: Module) => isCloudOnline(lastHeartbeat, serverNowMs())

/** Whether a table couldn't tell a hub the time any more once its owner has come there, some minutes from now. */
const isOld = (issuedAt: number) => !tellsTime(issuedAt, serverNowMs() + HOURS_CLOCK_FRESH_MS / 2)
