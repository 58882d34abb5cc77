import { usesDoorGrant } from '@/protocol/car-commands'
import { type CommandAction, MAIN_RELAY_ACTION, traitsOf } from '@/protocol/commands'
import type { Endpoint } from '../records/endpoint'
import type { Module } from '../records/module'
import { isMainDoor } from './door-channel'
import { isSensorSpot } from './places'

/** After a successful command over Bluetooth the hub counts as near for this long. */
export const NEARBY_MS = 30_000
/** A signal reading tells this long where the hub is. */
const SIGNAL_MS = 15_000
/** How often screens look again whether hubs are in reach. */
export const REACH_TICK_MS = 5000
/** Hubs whose signals differ by no more than this are equally near. */
export const RSSI_TIE_BAND_DB = 6

/** Online through the server, or near enough for Bluetooth. */
export type ReachState = 'online' | 'near'

export interface RssiSample {
  /** dBm */
  rssi: number
  at: number
}

export function reachVia(
  module: Pick<Module, 'bleEnabled'>,
  lastBleOkAt: number | undefined,
  lastRssiAt: number | undefined,
  cloudOnline: boolean,
  bleOn = true,
  now: number,
): ReachState | undefined {
  if (cloudOnline) return 'online'
  const heard = !!lastRssiAt && Math.abs(now - lastRssiAt) < SIGNAL_MS
  const answered = !!lastBleOkAt && Math.abs(now - lastBleOkAt) < NEARBY_MS
  return module.bleEnabled && bleOn && (heard || answered) ? 'near' : undefined
}

export function isReachable(
  module: Pick<Module, 'bleEnabled'>,
  lastBleOkAt: number | undefined,
  lastRssiAt: number | undefined,
  cloudOnline: boolean,
  now: number,
): boolean {
  return reachVia(module, lastBleOkAt, lastRssiAt, cloudOnline, true, now) !== undefined
}

export function canUnlockEndpoint(module: Module, endpoint: Endpoint): boolean {
  if (!module.bleEnabled || isSensorSpot(endpoint)) return false
  return usesDoorGrant(endpoint) ? module.myCanDoor : module.myCanGarage
}

/** Whether the user may send the hub this command, whichever screen asks for it. */
export function canDispatchFirmwareAction(module: Module, action: CommandAction): boolean {
  const hasCar = module.endpoints.some(endpoint => endpoint.kind === 'car')
  switch (traitsOf(action).operates) {
    case 'main door':
      return module.myCanDoor && (hasCar || module.endpoints.some(isMainDoor))
    case 'car':
      return module.myCanDoor && hasCar
    case 'gate':
      return module.myCanGarage
    case 'hub':
      return module.myCanManageSettings
    case 'nothing':
      return false
  }
}

/** Whether the last command left the endpoint open. */
export function isEndpointCommandActive(module: Module, endpoint: Endpoint): boolean {
  const commanded = module.openEndpointKeys?.[endpoint.id]
  if (commanded !== undefined) return commanded
  if (endpoint.endpointId > 0) return false
  return endpoint.action === MAIN_RELAY_ACTION ? !module.locked : module.garageLocked === false
}

/** What a record by endpoint key holds for an endpoint. That of the relay door may still stand under its module's id. */
export function endpointEntry<T>(
  entries: Record<string, T>,
  endpoint: Endpoint,
  moduleId: string,
): T | undefined {
  return entries[endpoint.id] ?? (endpoint.action === MAIN_RELAY_ACTION ? entries[moduleId] : undefined)
}

/** By module id. */
export type RssiSamples = Record<string, RssiSample>

/** In dBm, for all hubs or for each by its module id. */
type Threshold = number | ((moduleId: string) => number)

/** The hub's signal; none when it is old or the hub can't be opened over Bluetooth. */
export function heardRssi(module: Module, sample: RssiSample | undefined, now: number): number | undefined {
  const usable = module.bleEnabled && !module.needsSetup && sample && Math.abs(now - sample.at) <= SIGNAL_MS
  return usable ? sample.rssi : undefined
}

function modulesInSignal(modules: Module[], samples: RssiSamples, threshold: Threshold, now: number) {
  return modules.flatMap(module => {
    const rssi = heardRssi(module, samples[module.id], now)
    const least = typeof threshold === 'number' ? threshold : threshold(module.id)
    return rssi !== undefined && rssi >= least ? [{ module, rssi }] : []
  })
}

/** The hub with the strongest signal; the first of equals. */
export function nearestModule(
  modules: Module[],
  samples: RssiSamples,
  threshold: Threshold,
  now: number,
): Module | undefined {
  const heard = modulesInSignal(modules, samples, threshold, now)
  const strongest = Math.max(...heard.map(({ rssi }) => rssi))
  return heard.find(({ rssi }) => rssi === strongest)?.module
}

/** The ids of the hubs that are about as near as the nearest. */
export function nearestModules(
  modules: Module[],
  samples: RssiSamples,
  threshold: Threshold,
  bandDb = RSSI_TIE_BAND_DB,
  now: number,
): string[] {
  const heard = modulesInSignal(modules, samples, threshold, now)
  const strongest = Math.max(...heard.map(({ rssi }) => rssi))
  return heard.filter(({ rssi }) => strongest - rssi <= bandDb).map(({ module }) => module.id)
}

/** What Home does when a hub of another house is near. */
export function proximityHouseAction(state: {
  nearHouseId: number | undefined
  selectedId: number | undefined
  houseCount: number
  /** Home may switch without asking. */
  armed: boolean
  /** The user picked the house by hand. */
  manual: boolean
}): 'none' | 'switch' | 'offer' {
  const { nearHouseId, selectedId, houseCount, armed, manual } = state
  if (nearHouseId === undefined || manual || houseCount < 2 || nearHouseId === selectedId) return 'none'
  return armed ? 'switch' : 'offer'
}
