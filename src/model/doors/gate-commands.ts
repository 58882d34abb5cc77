import { bytesToBase64 } from '@/lib/bytes'
import type { Endpoint } from '../records/endpoint'
import type { Module } from '../records/module'
import { isRemoteGate, openAction } from './door-buttons'
import { isMainDoor } from './door-channel'
import { buttonCommand } from './door-commands'
import { canUnlockEndpoint } from './reachability'

/** The Base64 command that opens a gate, ready for the native unlock part; null where the user may not open one. */
export function endpointCmd(
  module: Pick<Module, 'myCanGarage' | 'garage'>,
  endpoint: Endpoint,
): string | null {
  if (!module.myCanGarage || !isRemoteGate(endpoint)) return null
  return bytesToBase64(buttonCommand(module, endpoint, openAction(endpoint)))
}

/**
 * Whether a widget or a tag may have the door. For one without a command the native unlock part opens the hub's main door,
 * so it must be that one.
 */
export const opensWithoutApp = (module: Module, endpoint: Endpoint) =>
  canUnlockEndpoint(module, endpoint) && (isMainDoor(endpoint) || endpointCmd(module, endpoint) !== null)

/** The command of the module's first gate. */
export function parkingCmd(module: Pick<Module, 'myCanGarage' | 'garage' | 'endpoints'>): string | null {
  const gate = module.endpoints.find(isRemoteGate)
  return gate ? endpointCmd(module, gate) : null
}
