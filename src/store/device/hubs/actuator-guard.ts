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
}

/** Hubs whose motors are, or may be, in motion. It outlives a sign-out, as the motors do. */
const busy = new Map<HubKey, Busy>()

/** Takes the hub for one command, without an end until `finishActuator`; false while another has it. */
export function tryAcquireActuator(hub: HubKey): boolean {
  if (remainingActuatorMs(hub) > 0) return false
  busy.set(hub, { ms: Number.POSITIVE_INFINITY, age: stopwatch(), letReload: holdOtaReload('unlock') })
  return true
}

/** The command is over; the hub stays busy for as long as the command may keep it moving. */
export function finishActuator(hub: HubKey, ms = 0): void {
  const held = busy.get(hub)
  if (!held) return
  if (ms > 0) {
    busy.set(hub, { ...held, ms, age: stopwatch() })
    setTimeout(held.letReload, ms)
  } else {
    busy.delete(hub)
    held.letReload()
  }
}

/** 0 for a free hub, without an end while a command runs. */
export function remainingActuatorMs(hubId: string): number {
  const held = busy.get(hubKeyOf(hubId))
  return held ? Math.max(0, held.ms - held.age()) : 0
}
