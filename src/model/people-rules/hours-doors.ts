import { MAIN_RELAY_ACTION } from '@/protocol/commands'
import { BLE_HOURS_MIN_FW } from '@/protocol/firmware'
import { resolveDoor } from '../access-hours/links'
import type { Endpoint } from '../records/endpoint'
import { endpointsInScope } from '../records/endpoint-labels'
import { type ByHub, hubKey, type Module } from '../records/module'
import type { AccessScope, Person } from '../records/person'
import type { HouseModuleIds } from './house-people'
import type { InviteDoorRow } from './invite-rights'

/** A door that can carry access hours; `id` is its key in them. */
export interface HoursDoor {
  id: string
  label: string
}

export interface HoursTarget {
  module: Module
  doors: HoursDoor[]
}

const hoursDoor = ({ endpointId, label }: Endpoint): HoursDoor => ({ id: String(endpointId), label })

const opensForPeople = ({ kind }: Endpoint) => kind === 'entrance' || kind === 'parking' || kind === 'car'

/** Null is a version too: the server keeps hours for the hub but has none yet. */
const holdsHours = (module: Module) => module.hoursVersion !== undefined

export function hoursDoors(module: Module, scope?: AccessScope): HoursDoor[] {
  const doors = endpointsInScope(module, scope).filter(opensForPeople)
  return holdsHours(module) && doors.every(door => door.endpointId > 0) ? doors.map(hoursDoor) : []
}

export function inviteHoursTargets(rows: InviteDoorRow[], chosen: readonly string[]): HoursTarget[] {
  const targets = new Map<string, HoursTarget>()
  for (const { endpoint, module } of rows) {
    if (!chosen.includes(endpoint.id) || !holdsHours(module)) continue
    if (endpoint.endpointId <= 0 || !opensForPeople(endpoint)) continue
    const target = targets.get(module.id) ?? { module, doors: [] }
    targets.set(module.id, target)
    target.doors.push(hoursDoor(endpoint))
  }
  return [...targets.values()]
}

/** The door whose sensor can sound an alarm outside the hours: only the entrance at the main relay. */
export function alarmSensorDoor(module: Module, chosen: readonly string[]): string | undefined {
  const watched = module.endpoints.find(door => door.endpointId === module.sensorEndpointId)
  const key = String(watched?.endpointId)
  return watched?.action === MAIN_RELAY_ACTION && chosen.includes(key) ? key : undefined
}

/** Whether a hub can't yet keep the person's hours over BLE. Numbers below 2 are no reading. */
export function hoursNeedLockUpdate(
  person: Pick<Person, 'accessHours'>,
  modules: Module[],
  moduleIds: HouseModuleIds,
  firmware: ByHub<number>,
): boolean {
  return modules.some(module => {
    const version = firmware[hubKey(module)] ?? 0
    const hours = person.accessHours?.[module.id]
    return (
      moduleIds.has(module.id) &&
      version >= 2 &&
      version < BLE_HOURS_MIN_FW &&
      Object.keys(hours ?? {}).some(door => resolveDoor(hours, door).length > 0)
    )
  })
}
