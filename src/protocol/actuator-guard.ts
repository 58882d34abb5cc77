import { clamp } from '@/lib/clamp'
import {
  AUX_RELAY_ACTION,
  BLE_CMD_EXT_LEN,
  BURST_MAX_GAP_MS,
  BURST_MAX_REPEAT,
  BURST_MIN_GAP_MS,
  isRemoteAction,
  MAIN_RELAY_ACTION,
  MAX_PULSE_MS,
  RELAY_MIN_PULSE_MS,
  REMOTE_BUTTON_MIN_PULSE_MS,
  RF_DEFAULT_T_US,
  RF_REPEATS,
  SELECT_STROBE_ACTION,
  SEND_RF_ACTION,
} from './commands'

/** How long a command may take until it is written: connecting, checks and signing. */
export const PRE_WRITE_TIMEOUT_MS = 60_000
/** How long a hub counts as busy after a command of unknown outcome. */
export const OUTCOME_UNKNOWN_GUARD_MS = 30_000
export const REMOTE_BUTTON_GUARD_MS = 2000

/** How long a command keeps the hub's actuator busy. Without a command the hub pulses its main relay. */
export function actuatorGuardMs(command?: Uint8Array | null): number {
  const action = command?.[0] ?? MAIN_RELAY_ACTION
  if (action === SEND_RF_ACTION) {
    const periodUs = u16(command, 1) || RF_DEFAULT_T_US
    // One transmission of a code lasts 128 bit periods.
    return Math.round(((command?.[3] || RF_REPEATS) * 128 * periodUs) / 1000) + 300
  }
  const isButton = isRemoteAction(action)
  if (!isButton && ![MAIN_RELAY_ACTION, AUX_RELAY_ACTION, SELECT_STROBE_ACTION].includes(action)) return 0

  const pulseMs = u16(command, 1)
  const shortest = isButton ? REMOTE_BUTTON_MIN_PULSE_MS : RELAY_MIN_PULSE_MS
  const pulse = pulseMs ? clamp(pulseMs, shortest, MAX_PULSE_MS) : isButton ? 500 : 1000
  const repeats = command?.length === BLE_CMD_EXT_LEN ? clamp(command[6] ?? 1, 1, BURST_MAX_REPEAT) : 1
  const gap = clamp(u16(command, 7) || 500, BURST_MIN_GAP_MS, BURST_MAX_GAP_MS)

  const busy = repeats * pulse + (repeats - 1) * gap + (action === SELECT_STROBE_ACTION ? 200 : 100)
  return isButton ? Math.max(busy, REMOTE_BUTTON_GUARD_MS) : busy
}

const u16 = (bytes: Uint8Array | null | undefined, at: number) =>
  ((bytes?.[at] ?? 0) << 8) | (bytes?.[at + 1] ?? 0)
