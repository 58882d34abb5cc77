import { keepScanning } from '@/ble/radio/long-scan'
import { suspendScan } from '@/ble/radio/scan-slot'
import { passLinkOn } from '@/ble/warm/hold-link'
import { dropWarm } from '@/ble/warm/warm-up'
import { stopwatch } from '@/lib/deadline'
import { type HubKey, hubKey, hubKeyOf, type Module } from '@/model/records/module'
import { appState, type Unsubscribe } from '@/platform'
import { BLE_DOOR_MIN_FW } from '@/protocol/firmware'
import { bleNameFor } from '@/protocol/gatt'
import { isFwUpdatingHub } from '@/settings/fw-screen-state'
import { moduleRssiThreshold } from '@/settings/settings-store'
import { allowlistSyncSettled } from '@/store/device/hubs/allowlists'
import { useStore } from '@/store/device-store'
import { likelyCommand } from './hold-actions'
import { warmAhead } from './near-link'

/** A hub that tells its door over the link, or lacks its newest key list, gets another one after this time. */
const REWARM_MS = 15_000

/**
 * Hears the hubs while Home shows, and opens the link to one that is near, so that a hold finds it open. Answers how to
 * stop.
 */
export function startHomeScan(): Unsubscribe {
  const names = useStore
    .getState()
    .modules.filter(module => module.bleEnabled)
    .map(module => bleNameFor(module.canonicalId))
  if (names.length === 0) return () => {}

  /** How long ago each hub got its link; one that an old hub has lost by going away isn't listed. */
  const warmed = new Map<HubKey, () => number>()
  /** The hub that is looked after now, or whose link is open: one at a time. */
  let served: HubKey | undefined

  function onSighting(hubId: string, rssi: number) {
    const hub = hubKeyOf(hubId)
    const { modules, deviceFw, setBleRssi, _allowlistSyncDue, _syncAllowlist, _lacksAllowlist } =
      useStore.getState()
    const module = modules.find(module => hubKey(module) === hub)
    if (!module) return
    setBleRssi(module.id, rssi)
    if (isFwUpdatingHub(hubId)) return

    const tellsDoor = (deviceFw[hub] ?? 0) >= BLE_DOOR_MIN_FW
    const isInReach = tellsDoor || rssi >= moduleRssiThreshold(module.id)
    const since = warmed.get(hub)
    const wantsLink =
      isInReach && (!since || (since() >= REWARM_MS && (tellsDoor || _lacksAllowlist(module.id))))
    // Somebody's access may have ended since the hub got its list with the first link.
    if (since && _allowlistSyncDue(module.id)) void _syncAllowlist(module.id)
    if (wantsLink) passLinkOn(hubId)
    if (served) return
    if (!isInReach) warmed.delete(hub)
    else if (wantsLink) void warm(module)
  }

  async function warm(module: Module) {
    const hub = hubKey(module)
    served = hub
    warmed.set(hub, stopwatch())
    const resumeScan = suspendScan()
    const isOpen = await warmAhead(module, likelyCommand(module), () => {
      served = undefined
    })
    resumeScan()
    if (!isOpen) return
    // One that began before the link was open has brought nothing.
    await allowlistSyncSettled(module.id)
    const { _allowlistSyncDue, _syncAllowlist, _offerAllowlist } = useStore.getState()
    if (_allowlistSyncDue(module.id)) await _syncAllowlist(module.id)
    await _offerAllowlist(module.id)
  }

  const forget = () => warmed.clear()
  const stops = [
    keepScanning(names, onSighting),
    appState.subscribe(state => state === 'active' && forget()),
    useStore.subscribe((now, before) => now.bleOn && !before.bleOn && forget()),
  ]
  return () => {
    for (const stop of stops) stop()
    dropWarm()
  }
}
