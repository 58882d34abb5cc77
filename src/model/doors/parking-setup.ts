import type { RemoteAction } from '@/protocol/commands'
import type { Endpoint } from '../records/endpoint'
import type { Module } from '../records/module'
import { isRemoteGate } from './door-buttons'

/** The gate whose receiver learns a remote button of the hub, as it was when its owner began. */
export interface ParkingTarget {
  accountId: number
  moduleId: string
  canonicalId: string
  endpointId: number
  /** The remote button. */
  action: number
  /** The gate's `actuationRevision`: it moves when the gate hangs on another button. */
  mappingRevision: number
}

type Gate = Endpoint & { action: RemoteAction }

/** Hub and gate; nothing when the gate is driven in another way by now, or this account may not set it up. */
export function currentParkingTarget(
  target: ParkingTarget,
  userId: number | undefined,
  modules: Module[],
): { module: Module; endpoint: Gate } | undefined {
  const module = modules.find(({ id }) => id === target.moduleId)
  if (userId !== target.accountId || module?.canonicalId !== target.canonicalId) return undefined
  if (!module.bleEnabled || module.myRole !== 'owner' || !module.myCanGarage) return undefined
  const endpoint = module.endpoints.find(({ endpointId }) => endpointId === target.endpointId)
  if (!endpoint || endpoint.endpointId <= 0 || !isRemoteGate(endpoint)) return undefined
  const isSame =
    endpoint.action === target.action && (endpoint.actuationRevision ?? 0) === target.mappingRevision
  return isSame ? { module, endpoint } : undefined
}

export const isSameParkingTarget = (a: ParkingTarget, b: ParkingTarget) =>
  a.canonicalId === b.canonicalId &&
  a.moduleId === b.moduleId &&
  a.endpointId === b.endpointId &&
  a.action === b.action &&
  a.mappingRevision === b.mappingRevision

/** "pair" is the signal that the receiver learns, "test" an ordinary press of the button. */
export type ParkingCommand = 'pair' | 'test'

/** Where the person goes on after a command. Whether the gate has moved is theirs to see, whatever the hub says. */
export function phaseAfterParkingCommand(command: ParkingCommand, outcome: string) {
  if (outcome === 'accepted') return command === 'pair' ? 'learn-exit' : 'confirm'
  if (outcome === 'outcome-unknown') return command === 'pair' ? 'uncertain' : 'confirm'
  return 'error'
}
