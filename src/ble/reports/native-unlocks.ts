import { ackPendingUnlocks, drainPendingUnlocks, type PendingNativeUnlock } from '@/core/keys/native-unlock'
import { createSerializer } from '@/lib/serializer'
import type { Module } from '@/model/records/module'
import { sameHub } from '@/protocol/gatt'
import type { FlushOptions } from './flusher'
import { signedInId, UNSENDABLE_MAX_AGE_MS } from './report-queue'
import { flushUnlockLog, type UnlockLogEntry, unlockLog } from './unlock-log-queue'

type Hub = Pick<Module, 'deviceId' | 'canonicalId'>

const inOrder = createSerializer()

type Listener = (deviceId: number, unlock: Pick<PendingNativeUnlock, 'at' | 'parking'>) => void
let listener: Listener = () => {}

/** The one callback that hears of each unlock when it is taken over. */
export function setNativeUnlockListener(heard: Listener): void {
  listener = heard
}

/** Brings what widgets and tags opened into the unlock log, and sends the log. */
export const reconcileUnlockLog = (hubs: readonly Hub[], options?: FlushOptions): Promise<void> =>
  inOrder(async () => {
    await foldNativeUnlocks(hubs, signedInId()).catch(() => {})
    await flushUnlockLog(options)
  })

/**
 * For a sign-out: what was opened until now belongs to the account that leaves. The native part is asked at once, so
 * that its own records may be cleared right after this call.
 */
export async function adoptNativeUnlocks(hubs: readonly Hub[], ownerId: number | undefined): Promise<void> {
  if (ownerId === undefined) ackPendingUnlocks(drainPendingUnlocks().map(({ id }) => id))
  else await foldNativeUnlocks(hubs, ownerId, hubs.length > 0).catch(() => {})
}

/** The native part gives its unlocks again and again until they are acknowledged: first they have to be stored. */
async function foldNativeUnlocks(hubs: readonly Hub[], userId: number | null, dropsUnmatched = false) {
  const now = Date.now()
  const entries: UnlockLogEntry[] = []
  const taken: string[] = []
  for (const { id, canonicalId, at, parking } of drainPendingUnlocks()) {
    const time = at > 0 ? at : now
    const hub = hubs.find(candidate => sameHub(candidate.canonicalId, canonicalId))
    // A hub may only be missing because its list is still being loaded.
    if (!hub && !dropsUnmatched && now - time <= UNSENDABLE_MAX_AGE_MS) continue
    taken.push(id)
    if (!hub) continue
    const entryId = `native-${id || `${canonicalId}-${time}`}`
    listener(hub.deviceId, { at: time, parking })
    entries.push({ id: entryId, deviceId: hub.deviceId, at: time, garage: parking, userId })
  }
  if (taken.length === 0) return
  await unlockLog.add(...entries)
  ackPendingUnlocks(taken)
}
