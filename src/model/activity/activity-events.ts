import { formatPhoneNumber, isStoredPhoneNumber } from '@/i18n/phone-numbers'
import { isRecord } from '@/lib/is-record'
import { textOf } from '@/lib/text-of'
import { parseTime } from '@/lib/time'
import { isButtonRole, roleOpens } from '../doors/door-buttons'
import { minsAgoFromIso } from '../records/heartbeat'
import type { AccessScope, Person } from '../records/person'
import type { ActivityMethod, ActivityRow, EventRecord, LogKey } from './activity'
import { settingsKindOf } from './activity-settings'

type Data = Record<string, unknown>

const LOG_KEYS = new Map<unknown, LogKey>([
  ['access_granted', 'accessGranted'],
  ['access_changed', 'accessChanged'],
  ['access_revoked', 'accessRevoked'],
  ['access_expired', 'accessExpired'],
  ['access_expiring', 'accessExpiring'],
  ['invite_sent', 'inviteSent'],
  ['invite_accepted', 'inviteAccepted'],
  ['invite_revoked', 'inviteRevoked'],
  ['device_claimed', 'deviceClaimed'],
  ['device_removed', 'deviceRemoved'],
  ['key_registered', 'keyRegistered'],
  ['unlock_denied', 'unlockDenied'],
  ['settings_changed', 'settingsChanged'],
  ['firmware_updated', 'firmwareUpdated'],
  ['ota_update', 'firmwareUpdatedAuto'],
  ['house_member_added', 'houseMemberAdded'],
  ['house_member_removed', 'houseMemberRemoved'],
  ['house_member_changed', 'houseMemberChanged'],
  ['house_member_left', 'houseMemberLeft'],
  ['keypad_attempt', 'keypadWrong'],
  ['auto_close_missed', 'autoCloseMissed'],
  ['door_manual', 'doorOpenedManual'],
])

const KEYPAD_OUTCOMES = new Map<unknown, LogKey>([
  ['wrong', 'keypadWrong'],
  ['inactive', 'keypadInactive'],
  ['locked', 'keypadLocked'],
  ['mismatch', 'keypadMismatch'],
])

const MISSED_REASONS = new Map<unknown, LogKey>([
  ['key_not_on_lock', 'autoCloseNoKey'],
  ['sensor_stale', 'autoCloseNoSensor'],
  ['open_time_unknown', 'autoCloseNoSensor'],
  ['lock_offline', 'autoCloseOffline'],
  ['no_nonce', 'autoCloseOffline'],
  ['no_answer', 'autoCloseNoAnswer'],
  ['still_open', 'autoCloseStillOpen'],
])

const METHODS: ActivityMethod[] = ['proximity', 'remote', 'ble', 'keypad']

const numberOf = (value: unknown) => (typeof value === 'number' ? value : undefined)
const flag = (value: unknown) => (value === true ? true : undefined)
/** The new value of a change that the server tells as [before, after]. */
const newValue = (change: unknown): unknown => (Array.isArray(change) ? change[1] : undefined)

function logKeyOf(type: string, data: Data): LogKey | undefined {
  if (type === 'door_manual' && data.open !== true) return 'doorClosedManual'
  const detail =
    type === 'keypad_attempt'
      ? KEYPAD_OUTCOMES.get(data.outcome)
      : type === 'auto_close_missed'
        ? MISSED_REASONS.get(data.reason)
        : undefined
  return detail ?? LOG_KEYS.get(type)
}

/** The phone tells of its own openings before the server does. */
export const isFromServer = ({ id }: ActivityRow) => id.startsWith('ev-')

/** Turns an event of the server's log into a line of the feed. `moduleId` is empty for events without a hub. */
export function eventToActivity(
  event: EventRecord,
  moduleId: string,
  people: Person[],
  now: number,
): ActivityRow {
  const type = event.event_type.toLowerCase()
  const data = event.event_data ?? {}
  const logKey = logKeyOf(type, data)
  const movement = movementOf(type, data)
  const { approx, since } = timeSpan(data)
  const { digits, overflow, count } = keypadFields(logKey, data)
  const change = type === 'settings_changed' ? settingsKindOf(data) : undefined
  return {
    id: `ev-${event.id}`,
    userId: actorId(event.user, people) ?? 'unknown',
    userName: actorName(event),
    source: event.ip_address ?? undefined,
    at: event.created_at,
    minsAgo: minsAgoFromIso(event.created_at, now),
    moduleId,
    houseId: event.house ?? undefined,
    houseName: textOf(data.house_name),
    deviceName: textOf(data.device_name),
    endpointId: event.endpoint ?? change?.endpointId ?? numberOf(data.endpoint_id ?? data.endpoint_added),
    target: targetOf(type, event, data),

    action: movement?.action ?? 'locked',
    autoClose: movement?.autoClose,
    autoClosedDone: movement?.autoClosedDone,
    button: movement?.button,
    approx,
    since,
    auto: movement?.autoClose === true || (!event.user && !event.user_name),
    method: METHODS.find(method => method === data.method),
    codeLabel: textOf(data.code_label),
    digits,
    overflow,
    count,

    ...(logKey && adminFields(logKey, data)),
    system: flag(!logKey && !movement),
    left: flag(data.left),
    transfer: flag(data.transfer),
    via: textOf(data.via),
    roleTo: isRecord(data.changed) ? textOf(newValue(data.changed.role)) : undefined,
    selfActed: flag(data.self_acted),
    settingsKind: change?.kind,
    from: change?.from,
    to: change?.to,
    label: change?.label,
    secs: change?.secs,
  }
}

/** How the event moved a door; none for events that moved none. */
function movementOf(
  type: string,
  { method, closed_confirmed, button }: Data,
): Pick<ActivityRow, 'action' | 'autoClose' | 'autoClosedDone' | 'button'> | undefined {
  // The server calls each command an unlock, also one that closes or stops a gate.
  if (type === 'door_unlock' && method === 'auto_close')
    return { action: 'locked', autoClose: true, autoClosedDone: flag(closed_confirmed) }
  if (type === 'door_unlock' && isButtonRole(button) && !roleOpens(button))
    return { action: 'locked', button }
  if (type === 'door_lock') return { action: 'locked' }
  return type !== 'unlock_failed' && /unlock|open/.test(type) ? { action: 'unlocked' } : undefined
}

function timeSpan({ approx, since }: Data): Pick<ActivityRow, 'approx' | 'since'> {
  if (approx !== true) return {}
  const from = textOf(since)
  return { approx, since: parseTime(from) === undefined ? undefined : from }
}

function actorId(user: string | null | undefined, people: Person[]): string | undefined {
  return user ? people.find(person => person.handle === user || person.id === user)?.id : undefined
}

/** A phone number is shown only where it is all that the server knows of the actor. */
function actorName({ user, user_name }: EventRecord): string | undefined {
  const name = textOf(user_name)
  if (!name || !isStoredPhoneNumber(name)) return name
  return name === user ? formatPhoneNumber(name) : undefined
}

function targetOf(type: string, event: EventRecord, data: Data): ActivityRow['target'] {
  if (data.target === 'garage' || data.target === 'door') return data.target
  return type === 'door_manual' && event.endpoint == null ? 'door' : undefined
}

function adminFields(logKey: LogKey, data: Data): Partial<ActivityRow> {
  const target = typeof data.target_name === 'string' ? data.target_name : undefined
  return {
    kind: 'admin',
    logKey,
    targetName: target && isStoredPhoneNumber(target.trim()) ? formatPhoneNumber(target.trim()) : target,
    targetUserId: numberOf(data.target_user_id),
    expiresAt: logKey === 'accessExpiring' ? textOf(data.valid_until) : undefined,
    scope: grantScope(data),
  }
}

function keypadFields(
  logKey: LogKey | undefined,
  { digits, overflow, count }: Data,
): Pick<ActivityRow, 'digits' | 'overflow' | 'count'> {
  if (logKey === 'keypadWrong' && typeof digits === 'string' && /^[0-9]{1,8}$/.test(digits))
    return { digits, overflow: flag(overflow) }
  return logKey === 'keypadLocked' && typeof count === 'number' && count > 1 ? { count } : {}
}

/** The doors of a grant. An event may name only the right that it took away; the other one then stands. */
function grantScope(data: Data): AccessScope | undefined {
  const changed = isRecord(data.changed) ? data.changed : {}
  const right = (key: string) => [data[key], newValue(changed[key])].find(value => typeof value === 'boolean')
  const canDoor = right('can_control_door')
  const canGarage = right('can_control_garage')
  const isWhole = canDoor !== undefined && canGarage !== undefined
  if (!isWhole && canDoor !== false && canGarage !== false) return undefined
  return { canDoor: canDoor ?? true, canGarage: canGarage ?? true }
}
