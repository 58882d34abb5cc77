import { clamp } from '@/lib/clamp'
import { PRE_WRITE_TIMEOUT_MS } from '@/protocol/actuator-guard'
import {
  BLE_RESULT_SENSOR_RADIO_REBOOT,
  BLE_RESULT_SENSOR_SEARCHING,
  RESULT_ACCEPTED,
} from '@/protocol/verdicts'
import type { Answer } from './board'

/** For so long a board looks for a sensor. Released meanwhile, it would keep the one that it finds. */
export const SENSOR_ARM_HOLD_MS = 120_000

/** A pairing that keeps the board from being released. */
export interface PairHold {
  /** None while nobody knows it. */
  code?: Answer
  at: number
}

export const pairHoldLeftMs = (at: number | undefined, now: number) =>
  at === undefined ? 0 : clamp(at + SENSOR_ARM_HOLD_MS - now, 0, SENSOR_ARM_HOLD_MS + PRE_WRITE_TIMEOUT_MS)

/** The board may be looking for its sensor unless it said that it isn't. */
export const pairHoldAfter = (previous: PairHold | undefined, code: Answer, at: number) =>
  code === undefined ||
  [RESULT_ACCEPTED, BLE_RESULT_SENSOR_SEARCHING, BLE_RESULT_SENSOR_RADIO_REBOOT].some(held => held === code)
    ? { code, at }
    : previous

/** What the test sensor has told of its magnet. */
export interface SwingEntry {
  open: boolean
  at: number
}

export const logSwing = (log: SwingEntry[], open: boolean, at: number) =>
  log.at(-1)?.open === open ? log : [...log, { open, at }]

export const sensorWorks = (log: SwingEntry[]) =>
  log.some(({ open }) => open) && log.some(({ open }) => !open)
