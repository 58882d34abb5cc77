import type { Module } from '@/model/records/module'
import type { DeviceStoreApi } from '../base/slice'

/** Which door of a hub a command was for. */
export interface CommandedDoor {
  /** A gate or car output. */
  garage?: boolean
  endpointKey?: string
}

const RELOCK_MS = 3000
const timers = new Map<string, ReturnType<typeof setTimeout>>()

/** Names a door of a hub whose command named no endpoint. */
export const relockKey = (moduleId: string, garage = false) => (garage ? `${moduleId}:g` : moduleId)

/** The hub with its door shown as left open, or as closed. */
function withDoorLeft(module: Module, { garage, endpointKey }: CommandedDoor, open: boolean): Module {
  const openEndpointKeys = endpointKey
    ? { ...module.openEndpointKeys, [endpointKey]: open }
    : module.openEndpointKeys
  if (garage) return endpointKey ? { ...module, openEndpointKeys } : { ...module, garageLocked: !open }
  return { ...module, locked: !open, openEndpointKeys }
}

export function showDoorLeft(
  { setState }: DeviceStoreApi,
  moduleId: string,
  door: CommandedDoor,
  open: boolean,
) {
  setState(({ modules }) => ({
    modules: modules.map(module => (module.id === moduleId ? withDoorLeft(module, door, open) : module)),
  }))
}

/** Doors close behind people: after a while the opened one shows as closed again. */
export function scheduleRelock(
  store: DeviceStoreApi,
  moduleId: string,
  door: CommandedDoor,
  delayMs = RELOCK_MS,
): void {
  const key = door.endpointKey ?? relockKey(moduleId, door.garage)
  clearTimeout(timers.get(key))
  store.setState(({ relockAt }) => ({ relockAt: { ...relockAt, [key]: Date.now() + delayMs } }))
  const relock = () => {
    cancelRelock(store, key)
    showDoorLeft(store, moduleId, door, false)
  }
  timers.set(key, setTimeout(relock, delayMs))
}

export function cancelRelock({ getState, setState }: DeviceStoreApi, key: string): void {
  clearTimeout(timers.get(key))
  timers.delete(key)
  const { [key]: due, ...relockAt } = getState().relockAt
  if (due !== undefined) setState({ relockAt })
}

export function forgetRelocks(): void {
  for (const timer of timers.values()) clearTimeout(timer)
  timers.clear()
}
