import { savedRecord } from '@/lib/saved-record'
import { HOUR_MS } from '@/lib/time'
import { REMOTE_BUTTON_GUARD_MS } from '@/protocol/actuator-guard'
import { numbersByKey } from '../base/saved-maps'

/** When each door was last opened, by module id or endpoint key. A restart must not lift the pause between two. */
type Openings = Record<string, number>

const saved = savedRecord<Openings>('zemi-last-unlock-at', numbersByKey)

/** For a hub that has no pause of its own. */
export const MAIN_DOOR_PAUSE_S = 20

let openings: Openings = {}
/** Moves with every sign-out. */
let generation = 0

/** A time ahead of now comes from a clock that was set back since, and counts as none: people would be locked out. */
const isPast = (at: number, now: number) => at <= now

export async function restoreCooldowns(): Promise<void> {
  const before = generation
  const stored = await saved.read().catch(() => undefined)
  if (generation !== before) return
  const now = Date.now()
  const recent = Object.entries(stored ?? {}).filter(([, at]) => isPast(at, now) && now - at < HOUR_MS)
  openings = { ...Object.fromEntries(recent), ...openings }
}

/** How long the door has to rest between two openings. */
export const pauseMs = (garage: boolean, { unlockCooldownSecs }: { unlockCooldownSecs?: number }) =>
  garage ? REMOTE_BUTTON_GUARD_MS : (unlockCooldownSecs ?? MAIN_DOOR_PAUSE_S) * 1000

/** What is left of the door's pause. */
export function cooldownLeft(key: string, pause: number, now = Date.now()): number {
  const at = openings[key]
  return at !== undefined && isPast(at, now) ? Math.max(0, pause - (now - at)) : 0
}

export function noteOpening(key: string): void {
  openings = { ...openings, [key]: Date.now() }
  saved.write(openings).catch(() => {})
}

export function forgetOpenings(): void {
  generation++
  openings = {}
  saved.clear().catch(() => {})
}
