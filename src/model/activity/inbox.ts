import type { TextKey } from '@/i18n/dictionaries/dictionary'
import type { tr } from '@/i18n/lookup'
import { DAY_MS, MINUTE_MS } from '@/lib/time'
import { HOME } from '@/navigation/home'
import { expiryInfo, isExpiredAccess } from '../people-rules/access-expiry'
import { inviteDisplayName, inviteDoorNames, invitesInHouse } from '../people-rules/invitations'
import { scopedDoorLabel } from '../records/endpoint-labels'
import type { Invite } from '../records/invite'
import type { Module } from '../records/module'
import type { Person } from '../records/person'
import { type ActivityActor, type ActivityRow, isAdminRow, type LogKey } from './activity'
import { activityActorOf, activityEndpoint, activityEndpointId } from './activity-feed'
import { adminLogKey, adminRowDoor, isSelfActed, keypadAttemptText } from './activity-log'

export type InboxKind = 'access' | 'admin' | 'door' | 'invite' | 'expired' | 'expiring' | 'firmware'

export interface InboxItem {
  id: string
  kind: InboxKind
  title: string
  body: string
  at: string
  /** The route that the notice opens. */
  href: string
  /** Its hub, where that isn't one of the selected house. */
  otherModuleId?: string
  unread: boolean
}

export interface InboxInput {
  t: typeof tr
  activity: ActivityRow[]
  /** The account's own events, over all houses. */
  myEvents?: ActivityRow[]
  /** The hubs of the selected house. */
  modules: Module[]
  users: Person[]
  actors?: ActivityActor[]
  meId?: string
  invites: Invite[]
  /** Of all the user's houses; none when they aren't known. */
  houseIds?: number[]
  firmware?: { moduleId: string; door: string; version: number }
  lastReadAt: number
  dismissed: string[]
  now: number
}

type Notice = Omit<InboxItem, 'at' | 'unread'> & { time: number }

const MOST_NOTICES = 40
const MISSING = '—'

/** What happened to the user's access and doors, newest first. */
export function buildInbox(input: InboxInput): InboxItem[] {
  const { activity, dismissed, lastReadAt } = input
  const aboutMe = noticesAboutMe(input)
  const told = new Set(aboutMe.map(notice => notice.id))
  const notices = [
    ...aboutMe,
    ...activity.filter(row => !told.has(aboutMeId(row))).flatMap(row => activityNotice(row, input)),
    ...inviteNotices(input),
    ...expiryNotices(input),
    ...firmwareNotice(input),
  ]
    .filter(notice => !Number.isNaN(notice.time))
    .sort((a, b) => b.time - a.time || (a.id < b.id ? -1 : 1))

  const byId = new Map<string, Notice>()
  for (const notice of notices) if (!byId.has(notice.id)) byId.set(notice.id, notice)
  return [...byId.values()].slice(0, MOST_NOTICES).map(({ time, ...notice }) => ({
    ...notice,
    at: new Date(time).toISOString(),
    unread: time > lastReadAt && !dismissed.includes(notice.id),
  }))
}

export const unreadCount = (items: InboxItem[]) => items.filter(item => item.unread).length

/** Firmware notices are always dated now: reading the inbox must dismiss them by id. */
export const standingIds = (items: InboxItem[]) =>
  items.filter(item => item.kind === 'firmware').map(item => item.id)

// ── Activity ────────────────────────────────────────────────────────────────

/** No number for a time that can't be read: such a row is left out. */
const rowTime = (row: ActivityRow, now: number) =>
  row.at ? Date.parse(row.at) : now - row.minsAgo * MINUTE_MS

function actorOf(row: ActivityRow, { t, users, actors = [], meId }: InboxInput) {
  const { name, isSelf } = activityActorOf(row, users, actors, meId)
  return { isSelf, actor: isSelf ? t('common.you') : name || t('activity.someone') }
}

const aboutMeId = (row: ActivityRow) => `me:${row.id}`

const ABOUT_ME: Partial<Record<LogKey, TextKey>> = {
  accessGranted: 'inbox.access.granted',
  inviteSent: 'inbox.access.granted',
  accessChanged: 'inbox.access.changed',
  accessRevoked: 'inbox.access.revoked',
  houseMemberAdded: 'inbox.house.added',
  houseMemberChanged: 'inbox.house.changed',
  houseMemberRemoved: 'inbox.house.removed',
}

function aboutMeKey({ logKey, transfer, roleTo, via }: ActivityRow): TextKey | undefined {
  if (transfer && logKey === 'houseMemberAdded') return undefined
  if (transfer && logKey === 'accessChanged') return roleTo === 'owner' ? 'inbox.access.owner' : undefined
  if (transfer && logKey === 'houseMemberChanged') return roleTo === 'owner' ? 'inbox.house.owner' : undefined
  if (logKey === 'accessRevoked' && via === 'device_removed') return 'inbox.access.deviceRemoved'
  return logKey && ABOUT_ME[logKey]
}

/** What others did to the user's own access, wherever that was. */
function noticesAboutMe(input: InboxInput): Notice[] {
  const { t, myEvents = [], modules, meId, houseIds, now } = input
  return myEvents.flatMap(row => {
    const { logKey, houseId } = row
    const key = aboutMeKey(row)
    if (!key || meId === undefined || row.targetUserId !== Number(meId) || isSelfActed(row)) return []
    // Only the loss of access still matters in a house that the user has left.
    const isLoss = logKey === 'accessRevoked' || logKey === 'houseMemberRemoved'
    if (houseId !== undefined && houseIds && !houseIds.includes(houseId) && !isLoss) return []

    const module = modules.find(m => m.id === row.moduleId)
    const door = adminRowDoor(row, module)
    const house = row.houseName ?? MISSING
    const isHouseRow = logKey?.startsWith('houseMember')
    const opensHouse = isHouseRow && houseId !== undefined && logKey !== 'houseMemberRemoved'
    return {
      id: aboutMeId(row),
      kind: 'access',
      title: t(key, { actor: actorOf(row, input).actor, door, house }),
      body: isHouseRow ? house : door,
      time: rowTime(row, now),
      href: opensHouse ? `${HOME}/people?house=${houseId}` : HOME,
      otherModuleId: module ? undefined : row.moduleId,
    }
  })
}

/** Told elsewhere, or nobody's doing. */
const NEVER_NOTICED = new Set<string | undefined>([
  'accessExpiring',
  'accessExpired',
  'doorOpenedManual',
  'doorClosedManual',
  'armedBySchedule',
  'disarmedBySchedule',
])

/** What others did on the doors of the selected house. */
function activityNotice(row: ActivityRow, input: InboxInput): Notice[] {
  const { t, modules, now } = input
  const module = modules.find(m => m.id === row.moduleId)
  if (!module) return []
  const { actor, isSelf } = actorOf(row, input)
  const common = { id: `act:${row.id}`, time: rowTime(row, now) }

  if (isAdminRow(row)) {
    if (NEVER_NOTICED.has(row.logKey) || NEVER_NOTICED.has(row.settingsKind)) return []
    if (isSelf && row.logKey !== 'unlockDenied') return []
    const key = adminLogKey({ ...row, settingsKind: undefined }, isSelf, module)
    const door = adminRowDoor(row, module)
    const target = row.targetName || t('activity.someone')
    const title = row.logKey.startsWith('keypad')
      ? keypadAttemptText(row, key, actor, t)
      : t(key, { actor, target, door })
    return [{ ...common, kind: 'admin', title, body: door, href: `${HOME}/activity` }]
  }

  if (row.action !== 'unlocked' || row.auto || isSelf) return []
  const door = activityEndpoint(row, module)?.label || module.name || MISSING
  const endpointKey = activityEndpointId(row, module)
  return [
    {
      ...common,
      kind: 'door',
      title: t('inbox.door.title'),
      body: t('inbox.door.body', { actor, door }),
      href: `${HOME}/activity${endpointKey ? `?endpoint=${encodeURIComponent(endpointKey)}` : ''}`,
    },
  ]
}

// ── Invitations, ends of access, firmware ───────────────────────────────────

function inviteNotices({ t, invites, modules }: InboxInput): Notice[] {
  const deviceIds = modules.map(module => module.deviceId)
  return invitesInHouse(invites, deviceIds)
    .filter(invite => !invite.expired)
    .map(invite => ({
      id: `inv:${invite.id}`,
      kind: 'invite',
      title: t('inbox.invite.title'),
      body: t('inbox.invite.body', {
        name: inviteDisplayName(invite) || t('people.unnamed'),
        door: inviteDoorNames(invite, modules) || MISSING,
      }),
      time: Date.parse(invite.created_at),
      href: `${HOME}/people`,
    }))
}

function expiryNotices({ t, users, modules, now }: InboxInput): Notice[] {
  return users.flatMap(person =>
    Object.entries(person.accessUntil ?? {}).flatMap(([moduleId, until]): Notice[] => {
      const module = modules.find(m => m.id === moduleId)
      if (!module) return []
      const key = `${person.id}:${moduleId}`
      const names = { name: person.name, door: scopedDoorLabel(module, person.accessScope[moduleId]) }
      const href = `/(app)/user/${person.id}`
      const end = Date.parse(until)
      if (isExpiredAccess(person, moduleId)) {
        // Access can be stopped before its end. A notice dated ahead would stay unread until then.
        if (end > now) return []
        const body = t(person.you ? 'inbox.expiredYou.body' : 'inbox.expired.body', names)
        return [{ id: `xpd:${key}`, kind: 'expired', title: t('inbox.expired.title'), body, time: end, href }]
      }
      if (expiryInfo(until, now).state !== 'soon') return []
      const body = t(person.you ? 'inbox.expiringYou.body' : 'inbox.expiring.body', names)
      const time = end - DAY_MS
      return [{ id: `exp:${key}`, kind: 'expiring', title: t('inbox.expiring.title'), body, time, href }]
    }),
  )
}

function firmwareNotice({ t, firmware, dismissed, now }: InboxInput): Notice[] {
  if (!firmware) return []
  const { moduleId, door, version } = firmware
  const id = `fw:${moduleId}:${version}`
  if (dismissed.includes(id)) return []
  return [
    {
      id,
      kind: 'firmware',
      title: t('inbox.fw.title'),
      body: t('inbox.fw.body', { door, version }),
      time: now,
      href: `/(app)/firmware-update?id=${encodeURIComponent(moduleId)}`,
    },
  ]
}
