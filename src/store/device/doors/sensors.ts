import { savedRecord } from '@/lib/saved-record'
import { type ByHub, type HubKey, hubKey } from '@/model/records/module'
import { numbersByHub } from '../base/saved-maps'
import type { DeviceStoreApi, Slice } from '../base/slice'

/** For so long a hub looks for its new sensor. */
export const PAIR_WAIT_MS = 300_000

/** A release that waits for the hub, or gave up waiting. */
export type SensorReleaseState = 'waiting' | 'timeout'

export interface SensorsState {
  /** Since when a hub looks for its sensor. */
  pairTapAt: ByHub<number>
  /** Paired by this phone, while the server doesn't show the door yet. */
  pairConfirmedAt: ByHub<number>
  sensorReleased: ByHub<number>
  /** Installed by this phone, until the sensor itself tells. */
  sensorFwInstalled: ByHub<number>
  sensorRelease: ByHub<SensorReleaseState>
  sensorOta: { phase: string; sent: number; total: number } | null
}

export interface SensorsActions {
  clearSensorRelease(moduleId: string): void
}

export const savedReleased = savedRecord('zemi-sensor-released', numbersByHub)
export const savedSensorFw = savedRecord('zemi-sensor-fw-installed', numbersByHub)

/** When the server was first seen without a sensor at a hub that let its own go. */
export const linkGoneAt = new Map<HubKey, number>()

/**
 * Where a sensor was linked by this phone, by module id, with the time and the load generation of that moment: lists
 * that the server made before don't undo it. Linking fills this in.
 */
export const sensorLinkEdits = new Map<
  string,
  { endpointId: number | undefined; generation: number; at: number }
>()

/** Door sensors: which hub has one, gets one or lets one go. */
export const sensors: Slice<SensorsState, SensorsActions> = {
  initial: {
    pairTapAt: {},
    pairConfirmedAt: {},
    sensorReleased: {},
    sensorFwInstalled: {},
    sensorRelease: {},
    sensorOta: null,
  },
  actions: (set, get) => ({
    clearSensorRelease(moduleId) {
      const module = get().modules.find(({ id }) => id === moduleId)
      if (!module) return
      const { [hubKey(module)]: waiting, ...sensorRelease } = get().sensorRelease
      if (waiting) set({ sensorRelease })
    },
  }),
  forget() {
    linkGoneAt.clear()
    sensorLinkEdits.clear()
    for (const record of [savedReleased, savedSensorFw]) record.clear().catch(() => {})
  },
}

// Pairing fills these in: nothing opens a pairing window yet.

/** The hub has no sensor any more. */
export function noteSensorFree(_store: DeviceStoreApi, _hub: HubKey): void {}

/** The hub has its new sensor. */
export function confirmPairing(_store: DeviceStoreApi, _hub: HubKey): void {}

/** Whether the sensor of this epoch is the one that a pairing waits for. */
export const pairsAnew = (_store: DeviceStoreApi, _hub: HubKey, _epoch: number): boolean => false

/** The sensor that the hub heard last. */
export function noteSensorEpoch(_hub: HubKey, _epoch: number): void {}

/** Drops the pairings that the server has come to show. */
export function settlePairConfirmed(_store: DeviceStoreApi): void {}

/** Takes a pairing for done that only the server has seen. */
export function confirmPairingsFromServer(_store: DeviceStoreApi): void {}
