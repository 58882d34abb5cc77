/*
 * Keeps the phone's background scan in step with the store and the settings. A start works out the
 * wanted hubs and hands them to the scanner, and a change of a watched field repeats this. An
 * equal outcome leaves the running scan alone, and the function that the start returns ends both
 * the watching and the scan.
 */
import { useEffect } from 'react'
import { tr } from '@/i18n/lookup'
import { onChange } from '@/lib/on-change'
import { MINUTE_MS } from '@/lib/time'
import { arrivalDoors } from '@/model/doors/arrival-doors'
import { moduleDisplayName } from '@/model/records/endpoint-labels'
import { withHouse } from '@/model/records/house'
import type { Module } from '@/model/records/module'
import type { Unsubscribe } from '@/platform'
import { bleNameFor, SVC_UUID } from '@/protocol/gatt'
import { moduleRssiThreshold, useSettings } from '@/settings/settings-store'
import { useStore } from '@/store/device-store'
import { useHouseStore } from '@/store/house-store'
import { NEAR_SCAN_SUPPORTED, startNearScan, stopNearScan } from './close-scan'

const COOLDOWN_MS = 5 * MINUTE_MS

/** Lets the phone offer a door when it is near. */
export function useNearNotify(): void {
  useEffect(startNearNotify, [])
}

export function startNearNotify(): Unsubscribe {
  if (!NEAR_SCAN_SUPPORTED) return () => {}
  // What was last asked for, as text. Even without hubs the new text isn't empty, for example
  // "[-70]", so the first pass gets beyond the comparison and reaches the stop.
  let running = ''

  function followWishes() {
    const hubs = wantedHubs()
    const { rssiThreshold } = useSettings.getState()
    const wanted = JSON.stringify([
      rssiThreshold,
      ...hubs.map(({ id, canonicalId }) => [id, canonicalId, moduleRssiThreshold(id)]),
    ])
    if (wanted === running) return
    running = wanted
    stopNearScan()
    if (hubs.length > 0) startNearScan(nearScan(hubs))
  }

  // Also ends what an earlier run of the app has asked for: the phone still does it.
  followWishes()
  // These fields decide the outcome of wantedHubs and the thresholds in the text; another one read
  // there must be listed here too.
  const stops = [
    onChange(useStore, ['modules', 'calibrating'], followWishes),
    onChange(useSettings, ['notifyWhenClose', 'bleMode', 'rssiThreshold', 'rssiThresholds'], followWishes),
  ]
  return () => {
    // Unsubscribing comes first, so that no later change starts the scan again.
    for (const stop of stops) stop()
    stopNearScan()
  }
}

function wantedHubs(): Module[] {
  const { modules, calibrating } = useStore.getState()
  const { notifyWhenClose, bleMode } = useSettings.getState()
  // An empty list makes followWishes stop the scan without starting another.
  if (!notifyWhenClose || bleMode !== 'tap' || calibrating) return []
  return modules.filter(module => {
    const { main, gate } = arrivalDoors(module)
    return module.bleEnabled && (main || gate)
  })
}

const nearScan = (hubs: Module[]) => ({
  serviceUuid: SVC_UUID,
  locks: hubs.map(module => ({
    bleName: bleNameFor(module.canonicalId),
    displayName: withHouse(moduleDisplayName(module), module.houseId, useHouseStore.getState().houses),
    moduleId: module.id,
    rssiThreshold: moduleRssiThreshold(module.id),
  })),
  rssiThreshold: useSettings.getState().rssiThreshold,
  cooldownMs: COOLDOWN_MS,
  title: tr('near.notify.title'),
  body: tr('near.notify.body'),
  action: tr('near.notify.action'),
})
