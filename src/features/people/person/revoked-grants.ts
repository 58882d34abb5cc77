import type { AccessTerms } from '@/model/people-rules/access-terms'
import type { Person } from '@/model/records/person'

/**
 * The grants that a page has revoked, by module id: the person as they were before. The lists that load meanwhile know
 * nothing of them any more, and giving access back must not make a guest permanent.
 */
export type RevokedGrants = Readonly<Record<string, Person>>

/** What revoked access has to be given back with. */
export const termsOf = (person: Person, moduleId: string): AccessTerms => ({
  role: person.roleByModule[moduleId] === 'viewer' ? 'viewer' : 'user',
  until: person.accessUntil?.[moduleId],
  scope: person.accessScope[moduleId],
  hours: person.accessHours?.[moduleId],
  alarmOutside: person.alarmOutside?.[moduleId],
})

/** The person with the revoked grants still on record, though not in force; also when no list holds them any more. */
export function withRevoked(listed: Person | undefined, revoked: RevokedGrants): Person | undefined {
  const last = Object.values(revoked).at(-1)
  const person = listed ?? (last && { ...last, access: [], expiredAccess: [] })
  if (!person || !last) return person
  const gone = Object.entries(revoked).filter(([id]) => !person.access.includes(id))
  const recordsOf = <T>(map: (before: Person) => Record<string, T>) =>
    Object.fromEntries(
      gone.flatMap(([id, before]) => (id in map(before) ? [[id, map(before)[id] as T]] : [])),
    )
  return {
    ...person,
    canManage: { ...person.canManage, ...recordsOf(before => before.canManage) },
    accessScope: { ...person.accessScope, ...recordsOf(before => before.accessScope) },
  }
}
