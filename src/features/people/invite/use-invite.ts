import { useState } from 'react'
import { endOfDayIn } from '@/components/expiry/end-of-day'
import { useAuthStore, useAuthUser } from '@/core/session/auth-store'
import { serverNowMs } from '@/core/session/server-clock'
import { tr, useT } from '@/i18n/lookup'
import { useBusy } from '@/lib/use-busy'
import { issueMessage } from '@/model/access-hours/texts'
import type { AccessHours } from '@/model/access-hours/types'
import { activeAccessIds } from '@/model/people-rules/access-expiry'
import { inviteHoursTargets } from '@/model/people-rules/hours-doors'
import { inviteDisplayName, inviteDoorNames, invitesInHouse } from '@/model/people-rules/invitations'
import {
  allowedInviteKinds,
  type InviteDoorRow,
  type InviteKind,
  initialDoorSelection,
  inviteDoorRows,
  inviteShareCap,
} from '@/model/people-rules/invite-rights'
import { scopedDoorLabel } from '@/model/records/endpoint-labels'
import { type House, withHouse } from '@/model/records/house'
import { loadEnds } from '@/store/device/load/load'
import { invitedContact } from '@/store/device/people/people'
import { useStore } from '@/store/device-store'
import { useHouseStore } from '@/store/house-store'
import { usePeopleMeta } from '@/store/people-notes/people-meta'
import { ownNameOf } from '../names'
import {
  firstProblemField,
  type InviteField,
  invitedNumber,
  inviteProblems,
  inviteTargets,
} from './invite-rules'

interface InviteEntry {
  kind: InviteKind
  name: string
  phone: string
  /** None before the person has chosen: the doors may arrive after the page. */
  doors: string[] | undefined
  /** By module id, as the next one. */
  hours: Record<string, AccessHours>
  alarmOutside: Record<string, boolean>
  end: Date
  mayInvite: boolean
}

const ALL_JUDGED = { name: true, phone: true, doors: true }

export type InviteFormState = ReturnType<typeof useInvite>

/** An invitation while it is written: what was entered, what the inviter may give, and what is still wrong. */
export function useInvite(house: House | undefined) {
  const { lang } = useT()
  const [entry, setEntry] = useState<InviteEntry>(() => ({
    kind: 'guest',
    name: '',
    phone: '',
    doors: undefined,
    hours: {},
    alarmOutside: {},
    end: endOfDayIn(7),
    mayInvite: false,
  }))
  const [judged, setJudged] = useState({ name: false, phone: false, doors: false })
  const [replaced, setReplaced] = useState<ReplacedAccess>()
  const { busy, run, edit } = useBusy()
  const change = edit((part: Partial<InviteEntry>) => setEntry(last => ({ ...last, ...part })))

  const me = useAuthUser()
  const houses = useHouseStore(state => state.houses)
  const modules = useStore(state => state.modules)
  const myUntil = useStore(state => state.users.find(({ you }) => you)?.accessUntil)
  const rows = inviteDoorRows(modules, house, houses, me)
  const kinds = allowedInviteKinds(house, me?.id, rows, inviteShareCap(rows, myUntil) !== undefined)
  const kind: InviteKind = entry.kind === 'member' && kinds.includes('member') ? 'member' : 'guest'

  const keys = rows.map(({ endpoint }) => endpoint.id)
  const doors = entry.doors ?? initialDoorSelection(kind, keys)
  const chosen = rows.filter(({ endpoint }) => doors.includes(endpoint.id))
  /** Nobody gives more time than they have themselves. */
  const cap = inviteShareCap(rows, myUntil, doors)
  const end = cap && cap < entry.end ? cap : entry.end
  const givesPermissions = house?.my_role === 'owner' && kind === 'member'
  const judge = (fields: typeof judged) =>
    inviteProblems({ name: entry.name, phone: entry.phone, doors: chosen.length }, fields)

  /** Sends the invitation, unless a field has to change first: the answer names it. */
  function send(onSend: () => void, isSure = false): InviteField | undefined {
    setJudged(ALL_JUDGED)
    const problem = firstProblemField(judge(ALL_JUDGED))
    if (problem) return problem
    const { showToast, addUser } = useStore.getState()
    const { targets, issue } = inviteTargets(chosen, entry.hours, entry.alarmOutside)
    if (kind === 'guest' && end.getTime() <= serverNowMs()) showToast(tr('invite.guestInvalid'))
    else if (issue) showToast(issueMessage(issue, lang))
    else
      void run(async () => {
        const held = isSure ? undefined : await replacedAccess(entry.phone, chosen)
        if (held) return void setReplaced(held)
        onSend()
        await addUser({
          name: entry.name.trim(),
          handle: invitedNumber(entry.phone),
          method: 'phone',
          targets,
          kind,
          validUntil: kind === 'guest' ? end.toISOString() : null,
          household: kind === 'member',
          ...(givesPermissions && { capabilities: { can_invite_members: entry.mayInvite } }),
        })
      })
    return undefined
  }

  return {
    entry: { ...entry, kind, doors, end },
    change,
    kinds,
    /** A member gets every door, unless some have been chosen. */
    setKind: (next: InviteKind) =>
      change({
        kind: next,
        ...(rows.length > 0 && { doors: next === 'member' && doors.length === 0 ? keys : doors }),
      }),
    doorsTitle: withHouse(tr('invite.assign'), house?.id, houses),
    /** The doors that the inviter may share. */
    rows,
    chosen,
    hoursTargets: inviteHoursTargets(rows, doors),
    cap,
    givesPermissions,
    problems: judge(judged),
    /** From now on the form says what is wrong with the field. */
    leave: (field: InviteField) => setJudged(last => ({ ...last, [field]: true })),
    busy,
    send,
    /** Sending waits until the user knows what the invitation takes the place of. */
    replaced,
    keep: () => setReplaced(undefined),
  }
}

interface ReplacedAccess {
  name: string
  doors: string
}

/** What the number has been let into before, at the hubs of the chosen doors; also by an invitation that still waits. */
async function replacedAccess(phone: string, chosen: InviteDoorRow[]): Promise<ReplacedAccess | undefined> {
  // The phone keeps its hubs, but no people: after a start the server has yet to tell them.
  if (!useStore.getState().hubsTold) void useStore.getState().fetchAll()
  await loadEnds(useStore)
  const isInvited = invitedContact({ handle: invitedNumber(phone), method: 'phone' })
  const { users, invites } = useStore.getState()
  const hubs = [...new Set(chosen.map(({ module }) => module))]
  const ids = hubs.map(({ deviceId }) => deviceId)
  const waiting = invitesInHouse(invites, ids).find(
    ({ contact_phone, expired }) => !expired && isInvited(contact_phone),
  )
  if (waiting) {
    const targets = waiting.targets?.filter(({ device_id }) => ids.includes(device_id))
    return { name: inviteDisplayName(waiting), doors: inviteDoorNames({ ...waiting, targets }, hubs) }
  }
  const person = users.find(({ handle }) => isInvited(handle))
  if (!person) return undefined
  const live = activeAccessIds(person).filter(id => person.roleByModule[id] !== 'owner')
  const doors = hubs
    .filter(({ id }) => live.includes(id))
    .map(hub => scopedDoorLabel(hub, person.accessScope[hub.id]))
    .join(' · ')
  if (!doors) return undefined
  return { name: ownNameOf(person, usePeopleMeta.getState().meta, useAuthStore.getState().user), doors }
}
