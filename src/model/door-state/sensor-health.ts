import { HOUR_MS, MINUTE_MS } from '@/lib/time'
import type { Module } from '../records/module'

/** Sensors report every few hours; one that was not heard for this long is silent. */
export const SENSOR_SILENT_MS = 6.5 * HOUR_MS
/** What the phone read from the hub counts over the server's times for this long. */
export const LOCAL_EVIDENCE_MS = 30 * MINUTE_MS
export const SENSOR_BOOT_STAMP_SLACK_S = 10
const ASK_AGAIN_MS = HOUR_MS

/** What a hub's info text said about its door sensor. */
export interface SensorSighting {
  /** When the hub last heard the sensor; absent when it has not since it started. */
  heardAt?: number
  readAt: number
  /** Changes with each pairing. Unknown while only the door's movement was seen, as is `frames`. */
  epoch?: number
  frames?: number
}

export interface SensorHealth {
  lastHeardAt?: number
  /** When `lastHeardAt` was last confirmed. */
  checkedAt?: number
  silent: boolean
  source?: 'local' | 'server'
}

export function sensorHealth(
  module: Pick<Module, 'sensorLastHeardAt' | 'sensorCheckedAt'>,
  hasSensor: boolean,
  sighting: Pick<SensorSighting, 'heardAt' | 'readAt'> | undefined,
  now: number,
): SensorHealth {
  if (!hasSensor) return { silent: false }
  if (sighting?.heardAt !== undefined && Math.abs(now - sighting.readAt) < LOCAL_EVIDENCE_MS) {
    return judge(sighting.heardAt, sighting.readAt, 'local')
  }
  const { sensorLastHeardAt, sensorCheckedAt } = module
  return sensorLastHeardAt === undefined
    ? { silent: false }
    : judge(sensorLastHeardAt, sensorCheckedAt, 'server')
}

function judge(lastHeardAt: number, checkedAt: number | undefined, source: 'local' | 'server'): SensorHealth {
  const silent = checkedAt !== undefined && checkedAt - lastHeardAt > SENSOR_SILENT_MS
  return { lastHeardAt, checkedAt, silent, source }
}

/** A hub that has not heard its sensor since it started reports its own uptime as the sensor's age. */
export function isBootStampAge(ageS: number | undefined, uptimeS: number, newFrames: boolean): boolean {
  return ageS !== undefined && uptimeS > 0 && ageS + SENSOR_BOOT_STAMP_SLACK_S >= uptimeS && !newFrames
}

/** Whether to ask about a silent sensor: once, and again when it came back in between. */
export function silenceNeedsAsk(lastHeardAt: number, acknowledged: number | undefined): boolean {
  return acknowledged === undefined || lastHeardAt - acknowledged > ASK_AGAIN_MS
}
