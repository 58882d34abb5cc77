import type { Module } from '../records/module'
import type { DoorObservation } from './door-observation'

/** The version on a hub's door sensor: what it tells itself counts over what a phone has installed. */
export function sensorFwOf(
  { sensorFwVersion }: Pick<Module, 'sensorFwVersion'>,
  reading: Pick<DoorObservation, 'fwVer'> | undefined,
  installed: number | undefined,
): number | undefined {
  return reading?.fwVer || Math.max(installed ?? 0, sensorFwVersion ?? 0) || undefined
}

export const sensorUpdateOffered = (latest: number, installed: number | undefined): boolean =>
  installed === undefined || installed < latest
