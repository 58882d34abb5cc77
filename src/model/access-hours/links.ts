import { isRecord } from '@/lib/is-record'
import type { AccessHours, DoorHours, HoursLink, HoursRange, ResolvedHours } from './types'

/** A link to the door whose hours this door shares. It names a door with a list of its own: links never chain. */
export function isSameAs(value: unknown): value is HoursLink {
  return isRecord(value) && typeof value.same_as === 'string'
}

export function resolveDoor(hours: AccessHours | undefined, door: string): HoursRange[] {
  const value = hours?.[door]
  const own = isSameAs(value) ? hours?.[value.same_as] : value
  return Array.isArray(own) ? own : []
}

export function resolveAll(hours: AccessHours | undefined, doors: readonly string[]): ResolvedHours {
  return Object.fromEntries(doors.map(door => [door, resolveDoor(hours, door)]))
}

export function myRangesFor(myHours: ResolvedHours | undefined, endpointId: number): HoursRange[] {
  return myHours?.[String(endpointId)] ?? []
}

export function followers(hours: AccessHours | undefined, door: string): string[] {
  return Object.entries(hours ?? {}).flatMap(([key, value]) =>
    isSameAs(value) && value.same_as === door ? [key] : [],
  )
}

export function sameAsChoices(hours: AccessHours, door: string, doors: readonly string[]): string[] {
  return doors.filter(key => key !== door && !isSameAs(hours[key]))
}

/** Links the door, with every door that followed it, to the door that `target` takes its hours from. */
export function setSameAs(
  hours: AccessHours,
  door: string,
  target: string,
  allowed?: readonly string[],
): AccessHours {
  if (door === target) return hours
  if (allowed ? !allowed.includes(door) || !allowed.includes(target) : !hours[target]) return hours
  const value = hours[target]
  const source = isSameAs(value) ? value.same_as : target
  if (source === door) return hours
  const linked: AccessHours = { ...hours, [source]: hours[source] ?? [] }
  for (const key of [door, ...followers(hours, door)]) linked[key] = { same_as: source }
  return linked
}

export function setApart(hours: AccessHours, door: string): AccessHours {
  return isSameAs(hours[door]) ? { ...hours, [door]: copyOf(resolveDoor(hours, door)) } : hours
}

/** The hours that an invitation to these doors carries: without links to doors that it doesn't cover. */
export function inviteHours(hours: AccessHours | undefined, doors: readonly string[]): AccessHours {
  const kept: AccessHours = {}
  for (const door of doors) {
    const value = hours?.[door]
    const ranges = resolveDoor(hours, door)
    if (isSameAs(value) && doors.includes(value.same_as)) kept[door] = { same_as: value.same_as }
    else if (ranges.length > 0) kept[door] = copyOf(ranges)
  }
  for (const value of Object.values(kept)) if (isSameAs(value)) kept[value.same_as] ??= []
  return kept
}

export function diffHours(before: AccessHours | undefined, after: AccessHours): AccessHours {
  return Object.fromEntries(
    Object.entries(after).filter(([door, value]) => !isSameHours(before?.[door], value)),
  )
}

/** Whether changed entries say anything new: a door without an entry is always open, as with an empty list. */
export function hasNewHours(before: AccessHours, changes: AccessHours): boolean {
  return Object.entries(changes).some(
    ([door, value]) => before[door] !== undefined || isSameAs(value) || value.length > 0,
  )
}

/** An alarm outside the hours means nothing for a door that is always open to the person. */
export function alarmOutsideApplies(hours: AccessHours | undefined, door: string | undefined): boolean {
  return door !== undefined && resolveDoor(hours, door).length > 0
}

export const isSameHours = (a: DoorHours | undefined, b: DoorHours) => fingerprint(a) === fingerprint(b)

const copyOf = (ranges: HoursRange[]) => ranges.map(range => ({ ...range }))

const fingerprint = (value: DoorHours | undefined) =>
  JSON.stringify(isSameAs(value) ? value.same_as : value?.map(({ days, start, end }) => [days, start, end]))
