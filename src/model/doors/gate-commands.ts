import { bytesToBase64 } from '@/lib/bytes'
import { buildBleCmd, REMOTE_BUTTON_MIN_PULSE_MS } from '@/protocol/lock-protocol'
import type { Endpoint } from '../records/endpoint'
import type { Module } from '../records/module'
import { isRemoteGate, openAction } from './door-buttons'

const DEFAULT_PULSE_MS = 500

/** The Base64 command that opens a gate, ready for the native unlock part; null where the user may not open one. */
export function endpointCmd(
  module: Pick<Module, 'myCanGarage' | 'garage'>,
  endpoint: Endpoint,
): string | null {
  if (!module.myCanGarage || !isRemoteGate(endpoint)) return null
  const pulseMs = endpoint.config?.pulseMs || module.garage?.pulseMs || DEFAULT_PULSE_MS
  return bytesToBase64(buildBleCmd(openAction(endpoint), Math.max(REMOTE_BUTTON_MIN_PULSE_MS, pulseMs)))
}

/** The command of the module's first gate. */
export function parkingCmd(module: Pick<Module, 'myCanGarage' | 'garage' | 'endpoints'>): string | null {
  const gate = module.endpoints.find(isRemoteGate)
  return gate ? endpointCmd(module, gate) : null
}
