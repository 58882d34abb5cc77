import { parseTime } from '@/lib/time'
import { usesDoorGrant } from '@/protocol/car-commands'
import { MAIN_RELAY_ACTION } from '@/protocol/commands'
import { hasDoorContact } from '../door-state/door-position'
import type { Endpoint } from '../records/endpoint'
import type { Module } from '../records/module'
import type { Person } from '../records/person'
import { type ActivityActor, type ActivityRow, isAdminRow } from './activity'

const MAX_ROWS = 1000

/** Joins feeds, newest first. Of rows with one id the newest stays; of equals the first given. */
export function mergeActivity(rows: ActivityRow[]): ActivityRow[] {
  // Rows without a time of their own follow all others.
  const newestFirst = rows
    .map(row => ({ row, time: parseTime(row.at) ?? -row.minsAgo }))
    .sort((a, b) => b.time - a.time)
  const byId = new Map<string, ActivityRow>()
  for (const { row } of newestFirst) {
    if (!byId.has(row.id)) byId.set(row.id, row)
  }
  return [...byId.values()].slice(0, MAX_ROWS)
}

export interface RowActor {
  name?: string
  isSelf: boolean
}

/** Who did it. `cached` names people before the first load. */
export function activityActorOf(
  row: ActivityRow,
  people: Person[],
  cached: ActivityActor[] = [],
  myId?: string,
): RowActor {
  if (row.userId === 'unknown') return { name: row.userName, isSelf: false }
  const isActor = ({ id }: ActivityActor) => id === row.userId
  const actor = people.find(isActor) ?? cached.find(isActor)
  return { name: actor?.name ?? row.userName, isSelf: row.userId === myId || actor?.you === true }
}

/** The key of the endpoint that the row concerns. */
export function activityEndpointId(row: ActivityRow, module: Module | undefined): string | undefined {
  if (row.endpointId !== undefined) return `${row.moduleId}:${row.endpointId}`
  const isGarage = row.target === 'garage'
  return module?.endpoints.find(endpoint => usesDoorGrant(endpoint) !== isGarage)?.id
}

/** The hub's only endpoint; none when it has others, be it such that the user may not operate. */
export function onlyEndpoint({ endpoints, hiddenKinds }: Module): Endpoint | undefined {
  return endpoints.length + hiddenKinds.length === 1 ? endpoints[0] : undefined
}

export function activityEndpoint(row: ActivityRow, module: Module | undefined): Endpoint | undefined {
  const key = activityEndpointId(row, module)
  const endpoint = module?.endpoints.find(({ id }) => id === key)
  if (endpoint || row.endpointId !== undefined || row.target) return endpoint
  return module && onlyEndpoint(module)
}

export function activityMatchesEndpoint(row: ActivityRow, module: Module | undefined, key: string): boolean {
  // An administrative row concerns a door only when it names it.
  if (isAdminRow(row) && row.endpointId === undefined) return false
  return activityEndpointId(row, module) === key
}

/** The newest movement of each endpoint, from a feed that is newest first. */
export function latestPerEndpoint(rows: ActivityRow[], modules: Module[]): ActivityRow[] {
  const latest = new Map<string, ActivityRow>()
  for (const row of rows) {
    const module = modules.find(({ id }) => id === row.moduleId)
    if (!module || isAdminRow(row)) continue
    const key = activityEndpoint(row, module)?.id ?? module.id
    if (!latest.has(key)) latest.set(key, row)
  }
  return [...latest.values()]
}

/** A relay door locks itself after each opening: only a paired sensor (`showSensorRows`) makes its closing news. */
export function isShowableDoorRow(
  row: ActivityRow,
  module: Module | undefined,
  showSensorRows: boolean,
): boolean {
  if (row.system) return false
  if (isAdminRow(row) || row.action !== 'locked') return true
  const endpoint = activityEndpoint(row, module)
  if (!endpoint) return false
  const isRelayDoor = endpoint.action === MAIN_RELAY_ACTION && endpoint.kind !== 'car'
  return !isRelayDoor || (showSensorRows && hasDoorContact(endpoint))
}
