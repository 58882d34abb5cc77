import { holdOtaReload } from '@/core/update-policy/bundle'
import { stopwatch } from '@/lib/deadline'
import { type HubKey, hubKeyOf } from '@/model/records/module'

interface Busy {
  /** Without an end while a command runs. */
  ms: number
  /** Since then. It counts the time that the phone sleeps, too. */
  age(): number
  /** The guard lives in memory: a reload of the app in between would lift it. */
  letReload(): void
  /** What was left of the last command's time. A "stop" comes before its end, and doesn't shorten it. */
  before: number
}

/** Hubs whose motors are, or may be, in motion. It outlives a sign-out, as the motors do. */
const busy = new Map<HubKey, Busy>()

/** Takes the hub for one command, without an end until `finishActuator`; false while another has it. */
export function tryAcquireActuator(hub: HubKey, isStop?: boolean): boolean {
  if (remainingActuatorMs(hub, isStop) > 0) return false
  busy.set(hub, {
    ms: Number.POSITIVE_INFINITY,
    age: stopwatch(),
    letReload: holdOtaReload('unlock'),
    before: remainingActuatorMs(hub),
  })
  return true
}

/** The command is over; the hub stays busy for as long as the command may keep it moving. */
export function finishActuator(hub: HubKey, ms = 0): void {
  const held = busy.get(hub)
  if (!held) return
  const left = Math.max(ms, held.before - held.age())
  if (left > 0) {
    busy.set(hub, { ...held, ms: left, age: stopwatch() })
    setTimeout(held.letReload, left)
  } else {
    busy.delete(hub)
    held.letReload()
  }
}

/** 0 for a free hub, without an end while a command runs. Only that holds up a "stop", which is for a gate in motion. */
export function remainingActuatorMs(hubId: string, isStop?: boolean): number {
  const held = busy.get(hubKeyOf(hubId))
  const left = held ? Math.max(0, held.ms - held.age()) : 0
  return isStop && Number.isFinite(left) ? 0 : left
}
