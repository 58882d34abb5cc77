import { keepScanning } from '@/ble/radio/long-scan'
import { afterTimeInFront } from '@/lib/time-in-front'
import type { Module } from '@/model/records/module'
import type { Unsubscribe } from '@/platform'
import { bleNameFor } from '@/protocol/gatt'

/** How many readings count: one alone says little, since signals waver. */
const WINDOW = 10
const SILENCE_MS = 10_000
/** Where somebody stands, the signal is sometimes weaker than on average. */
const MARGIN_DB = 5

export interface Measurement {
  /** In dBm, oldest first. */
  readings: readonly number[]
  /** Nothing was heard for a while after the start. */
  isSilent: boolean
}

export const NOT_MEASURED: Measurement = { readings: [], isSilent: false }

export const averageOf = (readings: readonly number[]): number | undefined =>
  readings.length > 0
    ? Math.round(readings.reduce((sum, reading) => sum + reading, 0) / readings.length)
    : undefined

/** From which signal on the hub counts as near. */
export const thresholdFor = (average: number) => average - MARGIN_DB

/** Measures how strong this one hub sounds, until it is stopped. */
export function measure(
  { canonicalId }: Module,
  onNews: (update: (before: Measurement) => Measurement) => void,
): Unsubscribe {
  // Whether or not the phone listens: Bluetooth may be off, or not allowed.
  const stopWaiting = afterTimeInFront(SILENCE_MS, () => onNews(before => ({ ...before, isSilent: true })))
  const stopScan = keepScanning([bleNameFor(canonicalId)], (_, rssi) => {
    stopWaiting()
    onNews(({ readings }) => ({ readings: [...readings, rssi].slice(-WINDOW), isSilent: false }))
  })
  return () => {
    stopWaiting()
    stopScan()
  }
}
