import { withoutNulls } from '@/lib/without-nulls'
import type { DoorReading } from '@/protocol/door-value'
import type { HoursRange } from '../access-hours/types'
import type { DoorStateRecord } from '../records/device-record'
import type { Endpoint } from '../records/endpoint'
import { type DoorPosition, endpointPosition, POSITION_FRESH_MS } from './door-position'

/** What is known about the door of one hub: read by the phone, or merged with the server's row. */
export interface DoorObservation extends Partial<DoorReading> {
  /** Read over a link that is still up, or reported by a hub that is online. */
  live?: boolean
  observedAt?: number
  changedAt?: number
  /** The first reading is awaited. */
  pending?: boolean
  /** The sensor has not been heard for hours. */
  silent?: boolean
  /** Set when the state is old: relayed by a phone, or sent by the hub before it went offline. */
  lastKnown?: 'phone' | 'lockOffline'
  reportAt?: number
}

/** The server's row for the door of one hub, its ages turned into the phone's time. */
export interface ServerDoor {
  /** Null when the server has no reading. */
  open: boolean | null
  changedAt?: number
  /** "lock" when the hub reported it, "phone" when a phone relayed it. */
  source?: string
  seenAt?: number
  heartbeatAt?: number
  lockOnline?: boolean
  armed: boolean
  /** In the server's time, as a push tells it: the same alarm must not count twice. */
  alarmAt?: number
  linkLost: boolean
  arm?: ArmSchedule
  /** People whose out-of-hours alarm watches this door. */
  outsideWatch?: number
  outsideWatchNow?: boolean
}

/** A door's alarm schedule under the server's names. */
export interface ArmSchedule {
  arm_hours: HoursRange[]
  armed: boolean
  /** The schedule, not a person, switched the alarm on. */
  arm_by_schedule: boolean
  /** The schedule wants the alarm on, but the door is open. */
  arm_pending: boolean
  arm_off_until?: string
  arm_next_start?: string
  arm_window_end?: string
}

/** After this long without a heartbeat, what the hub last said about its door is old. */
export const LOCK_OFFLINE_MS = 90_000
/** The server's news has to be this much newer than the phone's own reading. */
const OVERRIDE_MARGIN_MS = 2000
/** The server's ages are whole seconds: the same moment comes out a little different in each answer. */
const AGE_JITTER_MS = 2000

/**
 * Reads the server's row. Given the row's previous reading, times that only jitter stay as they were while the door does,
 * and without any news the result is the previous record itself.
 */
export function toServerDoor(
  state: DoorStateRecord,
  now: number,
  previous?: ServerDoor,
  serverNow = now,
): ServerDoor {
  const sent = withoutNulls(state)
  const open = sent.state === undefined ? null : sent.state === 'open'
  // A door that moved within these seconds must not look as if it had not.
  const isSameState = previous?.open === open && previous.source === sent.source
  const timeOf = (ageS: number | undefined, before: number | undefined, clock = now) => {
    if (ageS === undefined) return undefined
    const at = clock - ageS * 1000
    return isSameState && before !== undefined && Math.abs(at - before) <= AGE_JITTER_MS ? before : at
  }
  const door: ServerDoor = {
    open,
    changedAt: timeOf(sent.changed_age_s, previous?.changedAt),
    source: sent.source,
    seenAt: timeOf(sent.seen_age_s, previous?.seenAt),
    heartbeatAt: timeOf(sent.heartbeat_age_s, previous?.heartbeatAt),
    lockOnline: sent.lock_online,
    armed: sent.armed === true,
    alarmAt: timeOf(sent.alarm_age_s, previous?.alarmAt, serverNow),
    linkLost: sent.link_lost === true,
  }
  if (ARM_KEYS.some(key => key in state)) door.arm = armSchedule(state)
  if (sent.outside_watch) {
    door.outsideWatch = sent.outside_watch
    door.outsideWatchNow = sent.outside_watch_now === true
  }
  return previous && JSON.stringify(previous) === JSON.stringify(door) ? previous : door
}

const ARM_KEYS = [
  'arm_hours',
  'arm_by_schedule',
  'arm_pending',
  'arm_off_until',
  'arm_next_start',
  'arm_window_end',
] satisfies (keyof DoorStateRecord)[]

function armSchedule(state: DoorStateRecord): ArmSchedule {
  return {
    arm_hours: state.arm_hours ?? [],
    armed: state.armed === true,
    arm_by_schedule: state.arm_by_schedule === true,
    arm_pending: state.arm_pending === true,
    arm_off_until: state.arm_off_until ?? undefined,
    arm_next_start: state.arm_next_start ?? undefined,
    arm_window_end: state.arm_window_end ?? undefined,
  }
}

/** When the row's state was last confirmed: by the hub's heartbeat, or by the phone that relayed it. */
export function reportTime(server: ServerDoor): number | undefined {
  return server.source === 'lock' ? server.heartbeatAt : server.seenAt
}

/** Joins what the phone read with what the server says into the one state that screens show. */
export function doorObservation(
  seen: DoorObservation | undefined,
  server: ServerDoor | undefined,
  silent: boolean,
  now: number,
): DoorObservation | undefined {
  if (!server) return seen
  // A hub may tell of its door before it tells of the sensor, which the server knows.
  const reading = seen && seen.paired === undefined ? { ...seen, paired: true } : seen
  const { open, changedAt, heartbeatAt } = server
  const isFromHub = server.source === 'lock'
  if (reading && knowsBetter(reading, server, now)) {
    // Since when it stands so, the hub knows better than a phone that came later.
    const since = isFromHub && open === reading.open ? changedAt : undefined
    return { ...reading, changedAt: since ?? reading.changedAt }
  }
  const told = { ...reading, paired: true, pending: false, silent: silent || undefined, open, changedAt }
  if (isHubHeard(server, now)) return { ...told, live: true, observedAt: heartbeatAt }
  const reportAt = reportTime(server)
  return {
    ...told,
    live: false,
    observedAt: reportAt,
    lastKnown: isFromHub ? 'lockOffline' : 'phone',
    reportAt,
  }
}

/** Whether the server hears the hub itself, and not only phones that have been there. */
const isHubHeard = (server: ServerDoor, now: number): server is ServerDoor & { heartbeatAt: number } =>
  server.source === 'lock' &&
  server.lockOnline === true &&
  server.heartbeatAt !== undefined &&
  Math.abs(now - server.heartbeatAt) < LOCK_OFFLINE_MS

/** Whether the phone's own reading says more of the door than the server. */
function knowsBetter(reading: DoorObservation, server: ServerDoor, now: number): boolean {
  const { observedAt, open, live } = reading
  if (observedAt === undefined) return false
  const isLive = live && open != null && isFresh(reading, now)
  if (!isHubHeard(server, now)) {
    const reportAt = reportTime(server)
    return isLive || reportAt === undefined || observedAt >= reportAt
  }
  const { heartbeatAt, seenAt = 0 } = server
  if (isLive && (server.open === null || heartbeatAt <= observedAt + OVERRIDE_MARGIN_MS)) return true
  // Without a connection the row stays as it was, while the phone may have seen the door move. A hub tells of a move at
  // once, between its heartbeats.
  const hasMoved = open != null && open !== server.open
  return hasMoved && observedAt > Math.max(heartbeatAt, seenAt) + OVERRIDE_MARGIN_MS
}

export const isFresh = ({ observedAt }: DoorObservation, now: number) =>
  observedAt !== undefined && Math.abs(now - observedAt) < POSITION_FRESH_MS

/**
 * Whether this is an old report, which doesn't tell how the door stands now. A reading outlives its link for a moment:
 * where several hubs are near, their links come and go.
 */
export function isLastKnown(observation: DoorObservation | undefined, now: number): boolean {
  if (!observation) return false
  return observation.lastKnown !== undefined || !(observation.live || isFresh(observation, now))
}

/** Where the door stands now. */
export const currentPosition = (
  endpoint: Endpoint,
  observation: DoorObservation | undefined,
  now: number,
): DoorPosition =>
  isLastKnown(observation, now) ? 'unknown' : endpointPosition(endpoint, observation, now).position
