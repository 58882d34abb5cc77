import { passLinkOn } from '@/ble/warm/hold-link'
import { prewarm } from '@/ble/warm/warm-up'
import { stopwatch } from '@/lib/deadline'
import type { Module } from '@/model/records/module'
import { useStore } from '@/store/device-store'

/** Until the next try for a hub that could not be had. By then the link to another one makes way. */
const RETRY_MS = 15_000

/** By module id. */
const sinceLink = new Map<string, () => number>()

/**
 * Whoever stays beside a hub brings it its newest key list. One without network would go on opening for people whose
 * access has ended. No door waits for that: the link makes way for a hold, and there is none while the hub lacks nothing.
 */
export async function bringKeys({ id, canonicalId }: Module): Promise<void> {
  const { _allowlistSyncDue, _syncAllowlist, _lacksAllowlist, _offerAllowlist } = useStore.getState()
  if (_allowlistSyncDue(id)) return _syncAllowlist(id)
  if (!_lacksAllowlist(id) || (sinceLink.get(id)?.() ?? RETRY_MS) < RETRY_MS) return
  sinceLink.set(id, stopwatch())
  passLinkOn(canonicalId)
  // The scan goes on: somebody may be on the way to another door.
  if (await prewarm(canonicalId, { directOnly: true })) await _offerAllowlist(id)
}
