import { ltrIsolate } from '@/i18n/direction'
import { MAIN_RELAY_ACTION } from '@/protocol/commands'
import { BLE_DOOR_MIN_FW } from '@/protocol/firmware'
import { heardRssi, nearestModules, type RssiSamples } from '../doors/reachability'
import type { Endpoint } from '../records/endpoint'
import { type ByHub, hubKey, type Module } from '../records/module'
import type { DoorObservation } from './door-observation'

const NO_SIGNAL = -1000

const byName = (a: Module, b: Module) => a.name.localeCompare(b.name)

/** The doors that a sensor may watch. */
export function sensorEligibleEndpoints(module: Module): Endpoint[] {
  return module.endpoints.filter(
    ({ endpointId, kind }) => endpointId > 0 && (kind === 'entrance' || kind === 'parking'),
  )
}

export function defaultSensorDoor(module: Module): Endpoint | undefined {
  const doors = sensorEligibleEndpoints(module)
  return doors.find(door => door.action === MAIN_RELAY_ACTION) ?? doors[0]
}

/** The hubs that can take a new door sensor: first those that hear one, then the nearest. */
export function eligibleSensorHosts(
  modules: Module[],
  firmware: ByHub<number>,
  doors: ByHub<DoorObservation>,
  mayManage: (moduleId: string) => boolean,
  samples: RssiSamples,
  now: number,
): Module[] {
  const hosts = modules.filter(module => {
    const paired = doors[hubKey(module)]?.paired
    return (
      mayManage(module.id) &&
      !module.needsSetup &&
      !module.endpoints.some(endpoint => endpoint.kind === 'car') &&
      !module.hiddenKinds.includes('car') &&
      (firmware[hubKey(module)] ?? 0) >= BLE_DOOR_MIN_FW &&
      // The server may still show a sensor that the hub itself says is gone.
      (module.sensorEndpointId === undefined ? !paired : paired === false) &&
      sensorEligibleEndpoints(module).length > 0
    )
  })
  const near = new Set(nearestModules(hosts, samples, Number.NEGATIVE_INFINITY, undefined, now))
  const rank = (module: Module) => ({
    candidate: doors[hubKey(module)]?.candidate ? 1 : 0,
    near: near.has(module.id) ? 1 : 0,
    signal: near.has(module.id) ? 0 : (heardRssi(module, samples[module.id], now) ?? NO_SIGNAL),
  })
  return hosts
    .map(module => ({ module, ...rank(module) }))
    .sort(
      (a, b) =>
        b.candidate - a.candidate || b.near - a.near || b.signal - a.signal || byName(a.module, b.module),
    )
    .map(({ module }) => module)
}

/** The hosts worth showing now. A hub once listed stays, so that the list doesn't jump under a finger. */
export function nearSensorHosts(
  hosts: Module[],
  listedIds: string[],
  doors: ByHub<DoorObservation>,
  samples: RssiSamples,
  chosenId: string | undefined,
  now: number,
): Module[] {
  return hosts
    .filter(
      module =>
        listedIds.includes(module.id) ||
        module.id === chosenId ||
        doors[hubKey(module)]?.candidate ||
        heardRssi(module, samples[module.id], now) !== undefined,
    )
    .sort(byName)
}

export function autoSensorHost(hosts: Module[], chosenId?: string): string | undefined {
  if (hosts.some(module => module.id === chosenId)) return chosenId
  return hosts.length === 1 ? hosts[0]?.id : undefined
}

export function lockCaption(module: Module, name?: string): string {
  return [name, ltrIsolate(module.canonicalId.toUpperCase())].filter(Boolean).join(' · ')
}

export const hasSensor = ({ sensorEndpointId }: Module, reading: DoorObservation | undefined): boolean =>
  reading?.paired === true || sensorEndpointId !== undefined

/** Whether the hub's sensor watches that endpoint, or anything at all when none is asked for. */
export function sensorWatches(
  module: Module,
  reading: DoorObservation | undefined,
  endpointId?: number,
  evidence: { serverDoor?: boolean; sensorSeen?: boolean } = {},
): boolean {
  const { sensorEndpointId } = module
  const isThere =
    hasSensor(module, reading) || reading?.releasing || evidence.serverDoor || evidence.sensorSeen
  if (!isThere) return false
  if (endpointId === undefined) return true
  if (sensorEndpointId !== undefined) return sensorEndpointId === endpointId
  return module.endpoints.some(
    endpoint => endpoint.endpointId === endpointId && endpoint.action === MAIN_RELAY_ACTION,
  )
}
