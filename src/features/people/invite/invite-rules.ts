import { flavor } from '@/i18n/app-variant'
import type { TextKey } from '@/i18n/dictionaries/dictionary'
import { phoneNumberProblem } from '@/i18n/phone-numbers'
import { toAsciiDigits } from '@/lib/ascii-digits'
import { withoutMarks } from '@/lib/unseen-marks'
import { alarmOutsideApplies, inviteHours } from '@/model/access-hours/links'
import type { AccessHours } from '@/model/access-hours/types'
import { type HoursIssue, validateHours } from '@/model/access-hours/validation'
import { isSensorSpot } from '@/model/doors/places'
import { alarmSensorDoor, inviteHoursTargets } from '@/model/people-rules/hours-doors'
import type { InviteDoorRow, ScopeChoice } from '@/model/people-rules/invite-rights'
import type { Endpoint } from '@/model/records/endpoint'
import { usesDoorGrant } from '@/protocol/car-commands'
import type { InviteTargetRequest } from '@/store/device/people/people'

const FIELDS = ['name', 'phone', 'doors'] as const
export type InviteField = (typeof FIELDS)[number]

export type InviteProblems = Partial<Record<InviteField, TextKey>>

interface InviteEntries {
  name: string
  phone: string
  /** How many are chosen. */
  doors: number
}

/** What the form has to say by now: nothing about a field that the person hasn't been through. */
export function inviteProblems(entries: InviteEntries, judged: Record<InviteField, boolean>): InviteProblems {
  const name = judged.name && !entries.name.trim()
  const phone = judged.phone ? phoneProblem(entries.phone) : undefined
  const doors = judged.doors && entries.doors === 0
  return {
    ...(name && { name: 'invite.err.name' }),
    ...(phone && { phone }),
    ...(doors && { doors: 'invite.err.doors' }),
  }
}

function phoneProblem(phone: string): TextKey | undefined {
  const isEmpty = !phone.trim()
  const problem = phoneNumberProblem(phone, true)
  if (!isEmpty && !problem) return undefined
  if (flavor().phoneNumbers !== 'countryCode') return 'invite.err.phone'
  if (isEmpty) return 'invite.err.phoneRequired'
  return problem === 'prefix' ? 'login.error.phonePrefix' : 'login.error.phoneLength'
}

export const firstProblemField = (problems: InviteProblems) => FIELDS.find(field => problems[field])

/** The number as it is sent: people write it with Persian digits, blanks and marks of direction. */
export const invitedNumber = (phone: string) => withoutMarks(toAsciiDigits(phone)).replace(/[\s-]/g, '')

/** Which doors are chosen once one is ticked or unticked: what one right opens can't be given door by door. */
export function tickDoor(
  rows: InviteDoorRow[],
  chosen: string[],
  door: Endpoint,
  isTicked: boolean,
): string[] {
  const together = rows
    .map(({ endpoint }) => endpoint)
    .filter(other => other.moduleId === door.moduleId && usesDoorGrant(other) === usesDoorGrant(door))
    .map(({ id }) => id)
  const others = chosen.filter(id => !together.includes(id))
  return isTicked ? [...others, ...together] : others
}

/** The right that the chosen doors need of each hub, by module id; none where no door goes by the garage right. */
export function deriveAccess(chosen: InviteDoorRow[]): Map<string, ScopeChoice | undefined> {
  const access = new Map<string, ScopeChoice | undefined>()
  for (const { module, endpoint } of chosen) {
    const hasGarage = module.endpoints.some(door => !usesDoorGrant(door) && !isSensorSpot(door))
    const scope = usesDoorGrant(endpoint) ? 'main' : 'garage'
    const before = access.get(module.id) ?? scope
    // The hub may have a garage that the inviter neither sees nor may share.
    if (!hasGarage) access.set(module.id, module.myCanGarage ? undefined : 'main')
    else access.set(module.id, before === scope ? scope : 'both')
  }
  return access
}

/** What each hub of the chosen doors is asked to give, and the first problem with its hours. Both maps are by module id. */
export function inviteTargets(
  chosen: InviteDoorRow[],
  hours: Record<string, AccessHours>,
  alarmOutside: Record<string, boolean>,
): { targets: InviteTargetRequest[]; issue?: HoursIssue } {
  const keys = chosen.map(({ endpoint }) => endpoint.id)
  const timed = inviteHoursTargets(chosen, keys).map(({ module, doors }) => {
    const ids = doors.map(({ id }) => id)
    const given = inviteHours(hours[module.id], ids)
    const hasAlarm = alarmOutside[module.id] && alarmOutsideApplies(given, alarmSensorDoor(module, ids))
    return { moduleId: module.id, given, hasAlarm, issue: validateHours(given, ids) }
  })
  return {
    issue: timed.find(({ issue }) => issue)?.issue,
    targets: [...deriveAccess(chosen)].map(([moduleId, scope]) => {
      const { given = {}, hasAlarm = false } = timed.find(hub => hub.moduleId === moduleId) ?? {}
      return {
        moduleId,
        ...(scope && { scope }),
        ...(Object.keys(given).length > 0 && { hours: given }),
        ...(hasAlarm && { alarmOutside: true }),
      }
    }),
  }
}
