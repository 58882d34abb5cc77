import { type HubKey, hubKeyOf } from '@/model/records/module'

/** Until when each hub's motors are busy. The phone's clock may be set while one runs. */
const busyUntil = new Map<HubKey, number>()

/** Takes the hub for one command, without an end until `finishActuator`; false while another has it. */
export function tryAcquireActuator(hub: HubKey): boolean {
  if (remainingActuatorMs(hub) > 0) return false
  busyUntil.set(hub, Number.POSITIVE_INFINITY)
  return true
}

/** The command is over; the hub stays busy for as long as the command keeps it moving. */
export function finishActuator(hub: HubKey, ms = 0): void {
  if (ms > 0) busyUntil.set(hub, performance.now() + ms)
  else busyUntil.delete(hub)
}

/** 0 for a free hub, without an end while a command runs. */
export const remainingActuatorMs = (hubId: string) =>
  Math.max(0, (busyUntil.get(hubKeyOf(hubId)) ?? 0) - performance.now())
