import { drainPendingUnlocks } from '@/core/keys/native-unlock'
import { savedRecord } from '@/lib/saved-record'
import { HOUR_MS } from '@/lib/time'
import type { Module } from '@/model/records/module'
import { sameHub } from '@/protocol/gatt'
import { numbersByKey } from '../base/saved-maps'
import { relockKey } from './relock'

/**
 * When each door last got a command of this phone that may have moved it. It outlives restarts and sign-outs, as the
 * doors do. The gates of a hub count as one: a widget doesn't tell which of them it has opened.
 */
type Times = Record<string, number>

const saved = savedRecord<Times>('zemi-last-command-at', numbersByKey)

let times: Times = {}

export async function restoreLastCommands(): Promise<void> {
  const stored = await saved.read().catch(() => undefined)
  const now = Date.now()
  const recent = Object.entries(stored ?? {}).filter(([, at]) => Math.abs(now - at) < HOUR_MS)
  times = { ...Object.fromEntries(recent), ...times }
}

/**
 * Notes a command as it goes out: the app may end before the hub has answered. What it answers takes the note back, for a
 * command that surely moved nothing.
 */
export function noteCommand(moduleId: string, isGate: boolean, at = Date.now()): () => void {
  const key = relockKey(moduleId, isGate)
  const { [key]: before } = times
  const write = (time: number | undefined) => {
    const { [key]: _old, ...others } = times
    times = time === undefined ? others : { ...others, [key]: time }
    saved.write(times).catch(() => {})
  }
  // Widgets tell late of what they have opened. A time ahead of now comes from a clock that was set back since.
  const now = Date.now()
  if (before !== undefined && Math.abs(now - before) < Math.abs(now - at)) return () => {}
  write(at)
  return () => {
    if (times[key] === at) write(before)
  }
}

/** How long ago that was, on whatever road, also by a widget or tag. */
export function sinceLastCommand({ id, canonicalId }: Module, isGate: boolean, now: number): number {
  const unreported = drainPendingUnlocks()
    .filter(unlock => sameHub(unlock.canonicalId, canonicalId) && unlock.parking === isGate)
    .map(({ at }) => (at > 0 ? at : now))
  const known = [times[relockKey(id, isGate)] ?? Number.NEGATIVE_INFINITY, ...unreported]
  // The distance counts: the clock may have been set back since.
  return Math.min(...known.map(at => Math.abs(now - at)))
}
