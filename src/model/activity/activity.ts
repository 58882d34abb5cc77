import type { ButtonRole } from '../doors/door-buttons'
import type { AccessScope } from '../records/person'

export type ActivityAction = 'unlocked' | 'locked'
export type ActivityMethod = 'proximity' | 'remote' | 'ble' | 'keypad'

/** What an administrative row tells; its text is "activity.log." and this key. */
export type LogKey =
  | 'accessGranted'
  | 'accessChanged'
  | 'accessRevoked'
  | 'accessExpired'
  | 'accessExpiring'
  | 'inviteSent'
  | 'inviteAccepted'
  | 'inviteRevoked'
  | 'deviceClaimed'
  | 'deviceRemoved'
  | 'keyRegistered'
  | 'unlockDenied'
  | 'settingsChanged'
  | 'firmwareUpdated'
  | 'firmwareUpdatedAuto'
  | 'houseMemberAdded'
  | 'houseMemberRemoved'
  | 'houseMemberChanged'
  | 'houseMemberLeft'
  | 'keypadWrong'
  | 'keypadInactive'
  | 'keypadLocked'
  | 'keypadMismatch'
  | 'autoCloseMissed'
  | 'autoCloseNoKey'
  | 'autoCloseNoSensor'
  | 'autoCloseOffline'
  | 'autoCloseNoAnswer'
  | 'autoCloseStillOpen'
  | 'doorOpenedManual'
  | 'doorClosedManual'

export type SettingsKind =
  | 'renamedDevice'
  | 'renamedDoor'
  | 'wifi'
  | 'armed'
  | 'disarmed'
  | 'armedBySchedule'
  | 'disarmedBySchedule'
  | 'sensorLinked'
  | 'sensorRemoved'
  | 'doorAdded'
  | 'doorRemoved'
  | 'autoCloseOn'
  | 'autoCloseOff'
  | 'autoCloseTime'
  | 'keypadAdded'
  | 'keypadRemoved'
  | 'codeAdded'
  | 'codeRemoved'
  | 'codeChanged'

/** One line of the activity feed. */
export interface ActivityRow {
  id: string
  /** The matched person's id, or "unknown". */
  userId: string
  action: ActivityAction
  /** Only on administrative rows, which also carry a `logKey`. */
  kind?: 'admin'
  logKey?: LogKey
  targetName?: string
  targetUserId?: number
  expiresAt?: string
  /** Neither administrative nor a door that moved. */
  system?: true
  houseId?: number
  houseName?: string
  deviceName?: string
  left?: true
  transfer?: true
  via?: string
  roleTo?: string
  selfActed?: true
  scope?: AccessScope
  /** Empty for events without a hub. */
  moduleId: string
  minsAgo: number
  at?: string
  auto?: boolean
  method?: ActivityMethod
  autoClose?: true
  button?: ButtonRole
  autoClosedDone?: true
  settingsKind?: SettingsKind
  from?: string
  to?: string
  label?: string
  secs?: number
  /** The door moved at some time between `since` and `at`. */
  approx?: true
  since?: string
  codeLabel?: string
  digits?: string
  overflow?: true
  count?: number
  target?: 'door' | 'garage'
  endpointId?: number
  source?: string
  userName?: string
}

/** A row about access, people or settings rather than a door that moved. */
export type AdminRow = ActivityRow & { logKey: LogKey }

export function isAdminRow(row: ActivityRow): row is AdminRow {
  return row.logKey !== undefined
}

/** A person kept with the cached feed, so that it can name people before the first load. */
export interface ActivityActor {
  id: string
  name: string
  you: boolean
}

/** An event of the server's log. */
export interface EventRecord {
  id: number
  event_type: string
  event_data?: Record<string, unknown> | null
  /** The actor's phone number, user name or id. */
  user?: string | null
  user_name?: string | null
  created_at: string
  endpoint?: number | null
  house?: number | null
  device?: number | null
  ip_address?: string | null
}
