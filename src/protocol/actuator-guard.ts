import { clamp } from '@/lib/clamp'
import {
  BLE_CMD_EXT_LEN,
  BURST_MAX_GAP_MS,
  BURST_MAX_REPEAT,
  BURST_MIN_GAP_MS,
  MAIN_RELAY_ACTION,
  MAX_PULSE_MS,
  RELAY_MIN_PULSE_MS,
  REMOTE_BUTTON_MIN_PULSE_MS,
  RF_DEFAULT_T_US,
  RF_REPEATS,
  traitsOf,
} from './commands'

/** How long a command may take until it is written: connecting, checks and signing. */
export const PRE_WRITE_TIMEOUT_MS = 60_000
/** How long a hub counts as busy after a command of unknown outcome. */
export const OUTCOME_UNKNOWN_GUARD_MS = 30_000
export const REMOTE_BUTTON_GUARD_MS = 2000

/** The shortest pulse, the one that a hub takes by itself, its rest after the last, and how long it is busy at least. */
const PULSES = {
  relay: { minMs: RELAY_MIN_PULSE_MS, usualMs: 1000, restMs: 100, busyMs: 0 },
  strobe: { minMs: RELAY_MIN_PULSE_MS, usualMs: 1000, restMs: 200, busyMs: 0 },
  button: { minMs: REMOTE_BUTTON_MIN_PULSE_MS, usualMs: 500, restMs: 100, busyMs: REMOTE_BUTTON_GUARD_MS },
}

/** How long a command keeps the hub's actuator busy. Without a command the hub pulses its main relay. */
export function actuatorGuardMs(command?: Uint8Array | null): number {
  const { moves } = traitsOf(command?.[0] ?? MAIN_RELAY_ACTION)
  if (moves === 'nothing') return 0
  if (moves === 'radio') {
    const periodUs = u16(command, 1) || RF_DEFAULT_T_US
    // One transmission of a code lasts 128 bit periods.
    return Math.round(((command?.[3] || RF_REPEATS) * 128 * periodUs) / 1000) + 300
  }
  const { minMs, usualMs, restMs, busyMs } = PULSES[moves]
  const pulseMs = u16(command, 1)
  const pulse = pulseMs ? clamp(pulseMs, minMs, MAX_PULSE_MS) : usualMs
  const repeats = command?.length === BLE_CMD_EXT_LEN ? clamp(command[6] ?? 1, 1, BURST_MAX_REPEAT) : 1
  const gap = clamp(u16(command, 7) || 500, BURST_MIN_GAP_MS, BURST_MAX_GAP_MS)
  return Math.max(busyMs, repeats * pulse + (repeats - 1) * gap + restMs)
}

const u16 = (bytes: Uint8Array | null | undefined, at: number) =>
  ((bytes?.[at] ?? 0) << 8) | (bytes?.[at + 1] ?? 0)
