import { worldTime } from '../clock.ts'
import { DAY_MIN, type HoursRange, TEHRAN_OFFSET_MIN, withinHours } from '../tables.ts'
import { isActive, rangesOf } from './access.ts'
import type { Device } from './devices.ts'
import type { Server } from './index.ts'

/** The alarm of a door. Its weekly hours switch it on and off, and so does anybody who may use the door. */
export interface Arming {
  armed: boolean
  bySchedule: boolean
  hours: HoursRange[]
  /** Somebody has switched off what the hours had switched on; it rests until they begin again. */
  offUntil: number | null
  alarmAt: number | null
}

export const NOT_ARMED: Arming = {
  armed: false,
  bySchedule: false,
  hours: [],
  offUntil: null,
  alarmAt: null,
}

/** The sensor then hasn't been heard for several of its reports. */
const SILENT_MS = 6.5 * 3_600_000
const MINUTE = 60_000

/** When the ranges next begin and end, looking a week ahead. */
export function nextChanges(ranges: HoursRange[], now: number) {
  const today = Math.floor((now / MINUTE + TEHRAN_OFFSET_MIN) / DAY_MIN)
  const at = (day: number, minute: number) => (day * DAY_MIN + minute - TEHRAN_OFFSET_MIN) * MINUTE
  const edges = Array.from({ length: 9 }, (_, i) => today + i)
    .flatMap(day => ranges.flatMap(({ start, end }) => [at(day, start), at(day, end), at(day, DAY_MIN)]))
    .filter(edge => edge > now)
    .sort((a, b) => a - b)
  const begins = (edge: number) => withinHours(ranges, edge) && !withinHours(ranges, edge - MINUTE)
  return {
    start: edges.find(begins) ?? null,
    end: edges.find(edge => !withinHours(ranges, edge)) ?? null,
  }
}

const iso = (at: number | null) => (at === null ? null : new Date(at).toISOString())

/** What a door's row says of its alarm. */
export function armingFields(server: Server, device: Device, isOpen: boolean | null, now = worldTime()) {
  const arming = server.records.arming.get(device.id) ?? NOT_ARMED
  const { armed, hours, offUntil, alarmAt, bySchedule } = arming
  const hub = server.hubs.get(device.device_id)
  const isHeard = hub?.isOnline && hub.sensor.heardAgeMs < SILENT_MS
  const { start, end } = nextChanges(hours, now)
  const isTime = withinHours(hours, now)
  const watched = outsideWatch(device, now)
  return {
    armed,
    alarm_age_s: alarmAt === null ? null : Math.floor((now - alarmAt) / 1000),
    link_lost: armed && !isHeard,
    arm_hours: hours,
    arm_by_schedule: armed && bySchedule,
    arm_pending: isTime && !armed && offUntil === null && isOpen === true,
    arm_off_until: iso(offUntil),
    arm_next_start: iso(start),
    arm_window_end: isTime ? iso(end) : null,
    ...(watched.count > 0 && { outside_watch: watched.count, outside_watch_now: watched.now }),
  }
}

/** Some people's access raises the alarm when the door opens outside their hours. */
export function outsideWatch(device: Device, now: number) {
  const watching = device.grants
    .filter(grant => grant.alarm_outside_hours && isActive(grant, now))
    .map(grant => rangesOf(grant.hours, device.sensor_endpoint ?? 0))
    .filter(ranges => ranges.length > 0)
  return { count: watching.length, now: watching.some(ranges => !withinHours(ranges, now)) }
}
