import type { EndpointRecord } from './device-record'
import type { House } from './house'
import type { Module } from './module'
import type { Person } from './person'
import { testDoor, testHub } from './test-hub'

/** For tests: a household in which others own the hubs. Name only what the case is about. */

export const door = (id: number, sent: Partial<EndpointRecord> = {}) =>
  testDoor(id, 'entrance', 0, { label: `Door ${id}`, ...sent })

export const gate = (id: number, sent: Partial<EndpointRecord> = {}) =>
  testDoor(id, 'parking', 1, { label: `Door ${id}`, ...sent })

export function hub(id: number, endpoints: EndpointRecord[], change: Partial<Module> = {}): Module {
  const sent = { id, name: `Hub ${id}`, house: 1, hours_version: 1, endpoints }
  return { ...testHub(sent, { role: 'user' }), ...change }
}

export function house(change: Partial<House> = {}): House {
  return { id: 1, name: 'Home', address: '', my_role: 'member', members: [], ...change }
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
