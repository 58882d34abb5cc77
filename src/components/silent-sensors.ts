import { useShallow } from 'zustand/react/shallow'
import { hasDoorContact } from '@/model/door-state/door-position'
import { type SensorHealth, sensorHealth } from '@/model/door-state/sensor-health'
import { hasSensor, sensorEligibleEndpoints } from '@/model/door-state/sensor-hosts'
import type { Endpoint } from '@/model/records/endpoint'
import { endpointDisplayLabel } from '@/model/records/endpoint-labels'
import { hubKey, type Module } from '@/model/records/module'
import { useStore } from '@/store/device-store'
import { useMinuteTick } from '@/ui/now-tick'

export interface SilentSensor {
  module: Module
  health: SensorHealth
}

/** Of these hubs those whose door sensor hasn't been heard for hours. */
export function useSilentSensors(modules: Module[]): SilentSensor[] {
  const now = useMinuteTick()
  const seen = useStore(state => state.sensorSeen)
  return useWithSensor(modules).flatMap(module => {
    const health = sensorHealth(module, true, seen[hubKey(module)], now)
    return health.silent ? [{ module, health }] : []
  })
}

/** Of these hubs those that have a door sensor. */
export const useWithSensor = (modules: Module[]): Module[] =>
  useStore(
    useShallow(({ deviceDoor }) => modules.filter(module => hasSensor(module, deviceDoor[hubKey(module)]))),
  )

/** The door that the hub's sensor watches; none where it could be one of several. */
export function watchedDoor(module: Module): Endpoint | undefined {
  const [first, ...others] = sensorEligibleEndpoints(module)
  return module.endpoints.find(hasDoorContact) ?? (others.length === 0 ? first : undefined)
}

export function watchedDoorLabel(module: Module): string | undefined {
  const door = watchedDoor(module)
  return door && endpointDisplayLabel(door)
}
