import { inServerTime } from '@/core/session/server-clock'
import { hasDoorContact } from '@/model/door-state/door-position'
import { isToggleDoor } from '@/model/doors/door-buttons'
import { endpointRecency } from '@/model/doors/tile-order'
import type { Endpoint } from '@/model/records/endpoint'
import { hubKey, type Module } from '@/model/records/module'
import type { DoorReading } from '@/protocol/door-value'
import { sinceLastCommand } from '@/store/device/roads/last-commands'
import { useStore } from '@/store/device-store'
import { doorNow, livePosition, wouldClose } from '@/store/door-now'
import { useDoorAlarm } from '../notices/door-alarm'
import { VISIT_MS } from './visits'

/*
 * What speaks against opening a door for somebody who has just come to it. A second press of a gate's one button would
 * close it on their car.
 */

/** This phone has just used the door, or its sensor says that it is open. */
const isUsedOrOpen = (module: Module, door: Endpoint, now: number): boolean =>
  sinceLastCommand(module, door.kind === 'parking', now) < VISIT_MS || wouldClose(module, door, now)

/** Somebody else has just opened the gate, and no sensor says that it has closed since: in the cold one falls silent. */
function isOpenedByOthers(module: Module, door: Endpoint, now: number): boolean {
  const openedAt = endpointRecency(useStore.getState().activity, [module], now)[door.id]
  if (!isToggleDoor(door) || openedAt === undefined) return false
  // A phone that has just come to a hub without network hears only when the sensor last spoke.
  const { heardAt = 0 } = useStore.getState().sensorSeen[hubKey(module)] ?? {}
  const { changedAt = heardAt } = doorNow(module, now) ?? {}
  const hasClosed = livePosition(module, door, now) === 'closed' && inServerTime(changedAt) > openedAt
  return !hasClosed && Math.abs(inServerTime(now) - openedAt) < VISIT_MS
}

/** Whoever is asked which of the doors to open sees whether others have left the gate open. */
export const needNoOpening = (module: Module, doors: Endpoint[], now: number): boolean =>
  doors.some(door => isUsedOrOpen(module, door, now)) ||
  (doors.length === 1 && isOpenedByOthers(module, doors[0]!, now))

/** The door's alarm is on, or somebody reads of one: they have come to look, not to let anybody in. */
export const isAlarmed = (module: Module, door: Endpoint): boolean =>
  (hasDoorContact(door) && useStore.getState().serverDoor[hubKey(module)]?.armed === true) ||
  useDoorAlarm.getState().current !== null

/** By what its hub has just said of it. A hub repeats the last word of its sensor, however old that is. */
export const mayBeOpen = (module: Module, { paired, open }: DoorReading): boolean =>
  paired !== false && (open !== false || doorNow(module, Date.now())?.silent === true)
