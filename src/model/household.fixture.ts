import type { Endpoint } from './endpoint'
import type { House } from './house'
import type { Module } from './module'
import type { Person } from './person'

/** Small records for tests; each case names only what it is about. */

export function door(key: string, change: Partial<Endpoint> = {}): Endpoint {
  const [moduleId = '', endpointId] = key.split(':')
  return {
    id: key,
    moduleId,
    endpointId: Number(endpointId),
    kind: 'entrance',
    label: `Door ${endpointId}`,
    storedLabel: '',
    action: 0,
    order: 0,
    ...change,
  }
}

export const gate = (key: string, change: Partial<Endpoint> = {}) =>
  door(key, { kind: 'parking', action: 1, ...change })

export function hub(id: string, endpoints: Endpoint[], change: Partial<Module> = {}): Module {
  return {
    id,
    deviceId: Number(id),
    canonicalId: `AB${id}`,
    name: `Hub ${id}`,
    room: '—',
    houseId: 1,
    endpoints,
    locked: true,
    primary: false,
    needsSetup: false,
    myRole: 'user',
    myCanDoor: true,
    myCanGarage: true,
    myCanManageSettings: false,
    myCanInvite: false,
    hoursVersion: 1,
    myAlarmOutside: false,
    bleEnabled: true,
    ...change,
  }
}

export function person(id: string, access: string[], change: Partial<Person> = {}): Person {
  return {
    id,
    name: `Person ${id}`,
    role: 'User',
    isOwner: false,
    color: '#000000',
    access,
    accessScope: {},
    roleByModule: {},
    grantedBy: {},
    canManage: {},
    you: false,
    ...change,
  }
}

export function house(change: Partial<House> = {}): House {
  return { id: 1, name: 'Home', address: '', my_role: 'member', members: [], ...change }
}
