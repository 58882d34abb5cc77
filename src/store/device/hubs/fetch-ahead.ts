import { fetchKeypadTable, keptKeypadTable } from '@/ble/keypads/kept-tables'
import { askInLine } from '@/core/api/ask-in-line'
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

/**
 * Gets what hubs without network learn from phones alone: whose keys they obey and in which hours, the codes of their
 * keypads, and after a power cut the time. Where they hang, the phone may have no network either. So it asks before it is
 * there, also for hubs that it has never been at, and again where what it has would be too old to tell the time.
 */
export function fetchAhead(store: DeviceStoreApi): void {
  // A browser has no radio to bring it by.
  if (facts.IS_WEB) return
  const session = currentSession()
  const isWanted = () => session === currentSession()
  void inTurn(async () => {
    await hydrateAllowlistCache()
    const { modules } = store.getState()
    const due = modules.filter(isListDue)
    for (const module of due)
      await askInLine(
        () => fetchAllowlist(store, module),
        () => isWanted() && isListDue(module),
      )
    // With their new hours: the app may end on the way.
    if (due.length > 0 && isWanted()) saveAllowlists()
    for (const module of modules)
      if (await areCodesDue(module)) await askInLine(() => fetchKeypadTable(module.deviceId), isWanted)
  })
}

/** Of the newest list also a hub with network may not have heard when a new phone comes by. */
function isListDue(module: Module): boolean {
  const { version = 0, hours, hoursRequired, hoursUnasked } = cachedAllowlist(module.id) ?? {}
  if ((module.allowlistVersion ?? 0) > version) return true
  return Boolean(hoursRequired) && !hoursUnasked && !isOnline(module) && isOld((hours?.issuedAt ?? 0) * 1000)
}

async function areCodesDue(module: Module): Promise<boolean> {
  if (!module.keypadTableVersion || isOnline(module)) return false
  const kept = await keptKeypadTable(module.deviceId)
  return !kept || kept.version < module.keypadTableVersion || isOld(kept.at)
}

const isOnline = ({ lastHeartbeat }: Module) => isCloudOnline(lastHeartbeat, serverNowMs())

/** Whether a table couldn't tell a hub the time any more once its owner has come there, some minutes from now. */
const isOld = (issuedAt: number) => !tellsTime(issuedAt, serverNowMs() + HOURS_CLOCK_FRESH_MS / 2)
