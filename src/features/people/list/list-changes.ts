import { currentSession } from '@/core/session/auth-store'
import { serverNowMs } from '@/core/session/server-clock'
import { tr } from '@/i18n/lookup'
import { createSerializer } from '@/lib/serializer'
import { parseTime } from '@/lib/time'
import { isExpiredAccess } from '@/model/people-rules/access-expiry'
import { doorNamesFor } from '@/model/people-rules/house-people'
import type { PeopleList } from '@/model/people-rules/people-lists'
import { endpointsInScope } from '@/model/records/endpoint-labels'
import type { Module } from '@/model/records/module'
import type { Person } from '@/model/records/person'
import { reloadPeople } from '@/store/device/base/send'
import { removalEnds } from '@/store/device/people/grants'
import { type DeviceStore, useStore } from '@/store/device-store'
import { usePeopleLists } from '@/store/people-notes/people-lists'
import { usePeopleMeta } from '@/store/people-notes/people-meta'
import { nameOf } from '../names'

/** One request for one person and one hub: to let them in, or to move the end of what they have. */
interface ListStep {
  is: 'give' | 'end'
  personId: string
  moduleId: string
}

/** What it takes to let somebody in at these hubs. Where they can get in already, `movesEnd` tells whether their end changes. */
function stepsFor(
  person: Person,
  moduleIds: readonly string[],
  movesEnd = (_moduleId: string) => false,
): ListStep[] {
  return moduleIds.flatMap(moduleId => {
    const isOver = isExpiredAccess(person, moduleId)
    const isNew = !isOver && !person.access.includes(moduleId)
    if (!isNew && !isOver && !movesEnd(moduleId)) return []
    return { is: isNew ? 'give' : 'end', personId: person.id, moduleId }
  })
}

/** Whether somebody who can open a hub gets the list's new end there. What they have for good is never shortened. */
const getsEnd = (list: PeopleList, until: string | null, person: Person, moduleId: string) =>
  until === null ? list.expiresAt != null : person.accessUntil?.[moduleId] !== undefined

/** What it takes to bring everybody to the list's new hubs and end. */
export const stepsForAll = (
  list: PeopleList,
  members: Person[],
  moduleIds: readonly string[],
  until: string | null,
) => members.flatMap(person => stepsFor(person, moduleIds, id => getsEnd(list, until, person, id)))

/** Whose access "Save" leaves unlike its page: it takes no door away, and not everybody gets the list's end. */
export function whoStays(
  list: PeopleList,
  members: Person[],
  { hubs, picked, until }: { hubs: Module[]; picked: string[]; until: string | null },
): Person[] {
  return members.filter(person =>
    hubs.some(hub => {
      const { id } = hub
      // Whoever is just being let in has no role there yet.
      if (person.roleByModule[id] === undefined || isExpiredAccess(person, id)) return false
      if (!picked.includes(id)) return list.doorIds?.includes(id)
      if (parseTime(person.accessUntil?.[id]) !== parseTime(until)) return !getsEnd(list, until, person, id)
      // Whoever has one door of the hub gets no other.
      return endpointsInScope(hub, person.accessScope[id]).length < endpointsInScope(hub).length
    }),
  )
}

/** To any hub at all. */
const hasAccess = (personId: string) =>
  useStore.getState().users.some(({ id, access }) => id === personId && access.length > 0)

/** Takes the steps one after the other up to the first that fails, which a toast has told, and loads what came of them. */
async function takeSteps(listId: string, steps: ListStep[], until: string | null): Promise<boolean> {
  const session = currentSession()
  const { toggleAccess, setAccessExpiry } = useStore.getState()
  const take = ({ is, personId, moduleId }: ListStep) =>
    is === 'give'
      ? toggleAccess(personId, moduleId, { on: true, until, refetch: false })
      : setAccessExpiry(personId, moduleId, until, { refetch: false })

  const isOff = ({ personId }: ListStep) =>
    usePeopleLists
      .getState()
      .lists.some(({ id, memberIds }) => id === listId && !memberIds.includes(personId))

  const held = steps.filter(({ personId }) => hasAccess(personId))
  let isDone = true
  for (const step of steps) {
    await removalEnds(step.personId)
    // Who is removed, or taken off the list, while the others get their access stays out.
    if ((held.includes(step) && !hasAccess(step.personId)) || isOff(step)) continue
    isDone = session === currentSession() && (await take(step))
    if (!isDone) break
  }
  if (session !== currentSession()) return false
  await reloadPeople(useStore)
  return isDone && session === currentSession()
}

const nameNow = (person: Person) => nameOf(person, usePeopleMeta.getState().meta, tr)

/** The hubs that a list may open. */
export const ownHubs = ({ modules, canManageModule }: DeviceStore) =>
  modules.filter(({ id }) => canManageModule(id))

/** A hub that is gone would stop every later step. */
function stillOwn(moduleIds: readonly string[]): string[] {
  const own = ownHubs(useStore.getState())
  return moduleIds.filter(id => own.some(module => module.id === id))
}

/** Whoever comes to a list gets its access. */
export async function addToList(list: PeopleList, person: Person): Promise<void> {
  usePeopleLists.getState().addMember(list.id, person.id)
  const steps = stepsFor(person, stillOwn(list.doorIds ?? []))
  if (steps.length === 0 || !(await takeSteps(list.id, steps, list.expiresAt ?? null))) return
  if (hasAccess(person.id))
    useStore.getState().showToast(tr('lists.memberGranted', { name: nameNow(person) }))
}

/** Whoever leaves a list keeps their access. Who takes them off may believe that they have locked them out. */
export function takeOffList(list: PeopleList, person: Person): void {
  usePeopleLists.getState().removeMember(list.id, person.id)
  const { modules, showToast } = useStore.getState()
  const { names } = doorNamesFor(person, modules, new Set(modules.map(({ id }) => id)), 3)
  if (names.length > 0) showToast(tr('person.stillHas', { name: nameNow(person), doors: names.join(' · ') }))
}

/** Whoever was removed leaves a list whose next save would let them in again, once they are back for another door. */
export function leaveLists(personId: string): void {
  const { lists, removeMember } = usePeopleLists.getState()
  const { access = [] } = useStore.getState().users.find(({ id }) => id === personId) ?? {}
  for (const { id, doorIds = [] } of lists)
    if (stillOwn(doorIds).some(door => !access.includes(door))) removeMember(id, personId)
}

/** One save waits for the one before, whose page may have been left: else some people would keep what that one gives. */
const inTurn = createSerializer()

/** Gives a list its hubs and its end, and with them everybody on it. Answers whether that is done; a toast tells either way. */
export function saveAccess(listId: string, hubs: string[], end: Date | undefined): Promise<boolean> {
  const session = currentSession()
  return inTurn(async () => {
    const list = usePeopleLists.getState().lists.find(({ id }) => id === listId)
    return list !== undefined && session === currentSession() && giveAccess(list, hubs, end)
  })
}

async function giveAccess(list: PeopleList, hubs: string[], end: Date | undefined): Promise<boolean> {
  const { users, showToast } = useStore.getState()
  if (end && end.getTime() <= serverNowMs()) {
    showToast(tr('invite.guestInvalid'))
    return false
  }
  const until = end?.toISOString() ?? null
  const doorIds = stillOwn(hubs)
  // Who was removed stands among them without any access until the next load.
  const members = users.filter(({ id, access }) => access.length > 0 && list.memberIds.includes(id))
  const others = members.filter(({ you }) => !you)
  const steps = stepsForAll(list, others, doorIds, until)
  if (!(await takeSteps(list.id, steps, until))) return false
  usePeopleLists.getState().setDoors(list.id, doorIds, until)
  const served = doorIds.length > 0 ? members.filter(({ id }) => hasAccess(id)) : []
  const [first] = served
  if (!first) showToast(tr('toast.saved', { name: list.name }))
  else if (served.length > 1) showToast(tr('lists.applied', { n: served.length }))
  else showToast(tr('lists.memberGranted', { name: nameNow(first) }))
  return true
}
