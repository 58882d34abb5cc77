import { type DoorObservation, doorObservation } from '@/model/door-state/door-observation'
import { sensorHealth } from '@/model/door-state/sensor-health'
import { hubKey, type Module } from '@/model/records/module'
import { type DeviceState, useStore } from './device-store'

/** What the phone and the server know of a hub's door, in the one state that everything shows. */
export function doorNow(
  module: Module,
  now: number,
  { deviceDoor, serverDoor, sensorSeen }: DeviceState = useStore.getState(),
): DoorObservation | undefined {
  const hub = hubKey(module)
  const [reading, server] = [deviceDoor[hub], serverDoor[hub]]
  const silent =
    reading?.silent ?? (server !== undefined && sensorHealth(module, true, sensorSeen[hub], now).silent)
  return doorObservation(reading, server, silent, now)
}
