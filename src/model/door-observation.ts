import type { HoursRange } from './access-hours'

/** What is known about the door of one hub: read by the phone, or merged with the server's row. */
export interface DoorObservation {
  /** Null when the hub can't tell. */
  open?: boolean | null
  paired?: boolean
  /** The hub hears a sensor that it could pair. */
  candidate?: boolean
  releasing?: boolean
  battMv?: number
  /** The hub's command counter, and its verdict on that command. */
  cmd?: number
  verdict?: number
  fwVer?: number
  live?: boolean
  observedAt?: number
  changedAt?: number
  pending?: boolean
  silent?: boolean
  /** Set when the state is old: relayed by a phone, or sent by the hub before it went offline. */
  lastKnown?: 'phone' | 'lockOffline'
  reportAt?: number
}

/** The server's row for the door of one hub, its ages turned into the phone's time. */
export interface ServerDoor {
  open: boolean | null
  changedAt?: number
  source?: string
  seenAt?: number
  heartbeatAt?: number
  lockOnline?: boolean
  armed: boolean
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
