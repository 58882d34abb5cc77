import { useShallow } from 'zustand/react/shallow'
import { hasDoorContact } from '@/model/door-state/door-position'
import { type SensorHealth, sensorHealth } from '@/model/door-state/sensor-health'
import { sensorEligibleEndpoints } from '@/model/door-state/sensor-hosts'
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
  const paired = useStore(
    useShallow(({ deviceDoor }) =>
      modules.filter(module => deviceDoor[hubKey(module)]?.paired).map(({ id }) => id),
    ),
  )
  return modules.flatMap(module => {
    const hasSensor = paired.includes(module.id) || module.sensorEndpointId !== undefined
    const health = sensorHealth(module, hasSensor, seen[hubKey(module)], now)
    return health.silent ? [{ module, health }] : []
  })
}

/** The door that the hub's sensor watches; none where it could be one of several. */
export function watchedDoor(module: Module): Endpoint | undefined {
  const [first, ...others] = sensorEligibleEndpoints(module)
  return module.endpoints.find(hasDoorContact) ?? (others.length === 0 ? first : undefined)
}

export function watchedDoorLabel(module: Module): string | undefined {
  const door = watchedDoor(module)
  return door && endpointDisplayLabel(door)
}
