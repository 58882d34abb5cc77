import { clamp } from '@/lib/clamp'
import {
  AUX_RELAY_ACTION,
  buildBleCmd,
  buildRfCmd,
  CAR_DEFAULT_PULSE_MS,
  type CarAction,
  type CommandAction,
  MAIN_RELAY_ACTION,
  MAX_PULSE_MS,
  RELAY_MIN_PULSE_MS,
  SEND_RF_ACTION,
  traitsOf,
} from './commands'
import { BLE_AUX_RELAY_MIN_FW } from './firmware'

interface CarOutput {
  action: CommandAction
  config?: { pulseMs?: number; rf?: { unlock?: string; lock?: string; t?: number } }
}

export function carCmd({ action, config }: CarOutput, to: 'open' | 'close'): Uint8Array {
  if (action === SEND_RF_ACTION) {
    const rf = config?.rf
    return buildRfCmd((to === 'open' ? rf?.unlock : rf?.lock) ?? '0', rf?.t)
  }
  const pulseMs = clamp(config?.pulseMs ?? CAR_DEFAULT_PULSE_MS, RELAY_MIN_PULSE_MS, MAX_PULSE_MS)
  return buildBleCmd(to === 'open' ? action : carLockAction(action), pulseMs)
}

/** The output that closes a car: its two relays are partners. */
export const carLockAction = (action: CommandAction) =>
  action === AUX_RELAY_ACTION ? MAIN_RELAY_ACTION : AUX_RELAY_ACTION

/** Whether a car can be wired to this output. */
export const isCarAction = (action: number): action is CarAction => traitsOf(action).carFw !== null

export const carMinFw = (action: number) => traitsOf(action).carFw ?? BLE_AUX_RELAY_MIN_FW

/** Whether an output takes the right to the door; all others take the right to the garage. */
export const usesDoorGrant = (endpoint: { action: number; kind: string }) =>
  traitsOf(endpoint.action).operates === 'main door' || endpoint.kind === 'car'
