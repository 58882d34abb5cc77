import { holdOtaReload } from '@/core/update-policy'
import { type HubKey, hubKeyOf } from '@/model/records/module'

interface Busy {
  /** By the clock that nobody sets. */
  until: number
  /** The guard lives in memory: a reload of the app in between would lift it. */
  letReload(): void
}

/** Hubs whose motors are, or may be, in motion. It outlives a sign-out, as the motors do. */
const busy = new Map<HubKey, Busy>()

/** Takes the hub for one command, without an end until `finishActuator`; false while another has it. */
export function tryAcquireActuator(hub: HubKey): boolean {
  if (remainingActuatorMs(hub) > 0) return false
  busy.set(hub, { until: Number.POSITIVE_INFINITY, letReload: holdOtaReload('unlock') })
  return true
}

/** The command is over; the hub stays busy for as long as the command may keep it moving. */
export function finishActuator(hub: HubKey, ms = 0): void {
  const held = busy.get(hub)
  if (!held) return
  if (ms > 0) {
    busy.set(hub, { ...held, until: performance.now() + ms })
    setTimeout(held.letReload, ms)
  } else {
    busy.delete(hub)
    held.letReload()
  }
}

/** 0 for a free hub, without an end while a command runs. */
export const remainingActuatorMs = (hubId: string) =>
  Math.max(0, (busy.get(hubKeyOf(hubId))?.until ?? 0) - performance.now())
