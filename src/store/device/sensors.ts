import type { ByHub } from '@/model/records/module'
import type { Slice } from './slice'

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
  actions: () => ({
    clearSensorRelease: () => {},
  }),
}
