import { tr } from '@/i18n/lookup'
import { formatPhoneNumber, isStoredPhoneNumber } from '@/i18n/phone-numbers'
import { colors } from '@/ui/palette'
import type { DeviceRecord, OwnerRecord, UserRecord } from './device-record'
import { grantRole, type Person } from './person'

/** Joins the grants of all hubs into one person per user: the signed-in user first, then by name. */
export function aggregateUsers(
  devices: DeviceRecord[],
  currentUserId: number | undefined,
  now: number,
): Person[] {
  const people = new Map<number, Person>()
  for (const device of devices) {
    for (const grant of device.owners ?? []) {
      const person = people.get(grant.user.id) ?? newPerson(grant, grant.user.id === currentUserId)
      people.set(grant.user.id, person)
      addGrant(person, String(device.id), grant, now)
    }
  }
  return [...people.values()].sort((a, b) => Number(b.you) - Number(a.you) || a.name.localeCompare(b.name))
}

function newPerson({ user, role }: OwnerRecord, you: boolean): Person {
  return {
    id: String(user.id),
    name: you ? tr('common.you') : personLabel(user),
    handle: contactOf(user),
    role: capitalizeRole(role),
    isOwner: false,
    color: personColor(user.id),
    access: [],
    accessScope: {},
    roleByModule: {},
    grantedBy: {},
    canManage: {},
    you,
  }
}

function addGrant(person: Person, moduleId: string, grant: OwnerRecord, now: number) {
  const from = grant.valid_from && Date.parse(grant.valid_from) > now ? grant.valid_from : undefined
  const grantor = grant.granted_by

  if (!person.access.includes(moduleId)) person.access.push(moduleId)
  person.isOwner ||= grant.role === 'owner'
  person.accessScope[moduleId] = {
    canDoor: grant.can_control_door !== false,
    canGarage: grant.can_control_garage !== false,
  }
  person.roleByModule[moduleId] = grantRole(grant.role)
  person.grantedBy[moduleId] = {
    id: grantor?.id,
    name: (grantor && displayName(grantor)) || undefined,
    at: grant.created_at,
  }
  person.canManage[moduleId] = grant.can_manage === true

  // These exist only while a grant has something to say there.
  if (grant.valid_until) person.accessUntil = { ...person.accessUntil, [moduleId]: grant.valid_until }
  if (from) person.accessFrom = { ...person.accessFrom, [moduleId]: from }
  if (grant.hours) person.accessHours = { ...person.accessHours, [moduleId]: grant.hours }
  if (grant.alarm_outside_hours) person.alarmOutside = { ...person.alarmOutside, [moduleId]: true }
  if (grant.is_active_now === false && !from)
    person.expiredAccess = [...(person.expiredAccess ?? []), moduleId]
}

/** The role as a word. */
export function capitalizeRole(role: string | undefined): string {
  return tr(role === 'owner' || role === 'user' || role === 'viewer' ? `common.${role}` : 'common.member')
}

/** The light palette in both themes, so that a person keeps one colour. */
export function personColor(userId: number): string {
  const palette = colors.avatarPalette
  return palette[Math.abs(userId % palette.length)]!
}

/** The name a user goes by, or an empty text. A phone number is no name. */
export function displayName(user: UserRecord): string {
  const name = `${user.first_name ?? ''} ${user.last_name ?? ''}`.trim()
  const username = user.username?.trim() ?? ''
  return name || (isStoredPhoneNumber(username) ? '' : username)
}

export function contactOf(user: UserRecord): string | undefined {
  return user.phone_number?.trim() || user.username?.trim() || undefined
}

/** What to call a user on screen; never empty. */
export function personLabel(user: UserRecord): string {
  return displayName(user) || formatPhoneNumber(contactOf(user) ?? '') || tr('people.unnamed')
}
