import { type DoorObservation, doorObservation, type ServerDoor } from '@/model/door-state/door-observation'
import { type SensorSighting, sensorHealth } from '@/model/door-state/sensor-health'
import { hubKey, type Module } from '@/model/records/module'
import { type DeviceState, useStore } from './device-store'

/** What the phone and the server know of a hub's door, in the one state that everything shows. */
export function doorOf(
  module: Module,
  reading: DoorObservation | undefined,
  server: ServerDoor | undefined,
  sighting: SensorSighting | undefined,
  now: number,
): DoorObservation | undefined {
  const silent = reading?.silent ?? (server !== undefined && sensorHealth(module, true, sighting, now).silent)
  return doorObservation(reading, server, silent, now)
}

/** The same from the store, for whoever is no component. */
export function doorNow(module: Module, now: number, state: DeviceState = useStore.getState()) {
  const hub = hubKey(module)
  return doorOf(module, state.deviceDoor[hub], state.serverDoor[hub], state.sensorSeen[hub], now)
}
