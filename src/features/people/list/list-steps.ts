import { currentSession } from '@/core/session/auth-store'
import { activeAccessIds, isExpiredAccess } from '@/model/people-rules/access-expiry'
import type { Person } from '@/model/records/person'
import { reloadPeople } from '@/store/device/base/send'
import { useStore } from '@/store/device-store'

/** One request for one person and one hub: to let them in, or to move the end of what they have. */
export interface ListStep {
  is: 'give' | 'end'
  personId: string
  moduleId: string
}

/** What a person still lacks of a list's hubs. */
export function stepsFor(person: Person, moduleIds: readonly string[]): ListStep[] {
  const live = activeAccessIds(person)
  return moduleIds
    .filter(id => !live.includes(id))
    .map(id => ({
      is: isExpiredAccess(person, id) ? 'end' : 'give',
      personId: person.id,
      moduleId: id,
    }))
}

/** What it takes to bring everybody to the list's hubs and end. What somebody has for good is never shortened. */
export function stepsForAll(
  members: Person[],
  moduleIds: readonly string[],
  until: string | null,
  isEndChanged: boolean,
): ListStep[] {
  return members.flatMap(person => {
    const missing = stepsFor(person, moduleIds)
    const movesEnd = (id: string) => (until ? person.accessUntil?.[id] !== undefined : isEndChanged)
    return moduleIds.flatMap<ListStep>(
      id =>
        missing.find(({ moduleId }) => moduleId === id) ??
        (movesEnd(id) ? { is: 'end', personId: person.id, moduleId: id } : []),
    )
  })
}

/** Takes the steps one after the other up to the first that fails, which a toast has told, and loads what came of them. */
export async function takeSteps(steps: ListStep[], until: string | null): Promise<boolean> {
  const session = currentSession()
  const { toggleAccess, setAccessExpiry } = useStore.getState()
  const take = ({ is, personId, moduleId }: ListStep) =>
    is === 'give'
      ? toggleAccess(personId, moduleId, { on: true, until, refetch: false })
      : setAccessExpiry(personId, moduleId, until, { refetch: false })

  let isDone = true
  for (const step of steps) {
    isDone = session === currentSession() && (await take(step))
    if (!isDone) break
  }
  if (session !== currentSession()) return false
  await reloadPeople(useStore)
  return isDone && session === currentSession()
}
