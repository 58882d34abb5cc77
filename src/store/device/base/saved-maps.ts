import { isRecord } from '@/lib/is-record'
import { type ByHub, hubKeyOf } from '@/model/records/module'

/** Reads a map by hub as it lies on the phone; one with another kind of value in it counts as none. */
const mapByHub =
  <T>(fits: (value: unknown) => value is T) =>
  (stored: unknown): ByHub<T> | undefined => {
    if (!isRecord(stored)) return undefined
    const entries = Object.entries(stored)
    return entries.every((entry): entry is [string, T] => fits(entry[1]))
      ? Object.fromEntries(entries.map(([hub, value]) => [hubKeyOf(hub), value]))
      : undefined
  }

/** Reads a map of numbers by keys of other kinds. */
export const numbersByKey = (stored: unknown): Record<string, number> | undefined =>
  isRecord(stored) && Object.values(stored).every(Number.isFinite)
    ? (stored as Record<string, number>)
    : undefined

export const numbersByHub = mapByHub((value): value is number => Number.isFinite(value))
export const textsByHub = mapByHub((value): value is string => typeof value === 'string')
