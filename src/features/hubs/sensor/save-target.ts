import { type SensorTarget, spotLabel } from '@/model/door-state/sensor-target'
import { useStore } from '@/store/device-store'

/** Tells the server what a hub's sensor watches. A toast says why when that fails. */
export function saveSensorTarget(moduleId: string, target: SensorTarget): Promise<boolean> {
  const { setSensorEndpoint, setSensorSpot } = useStore.getState()
  return target.kind === 'door'
    ? setSensorEndpoint(moduleId, target.endpointId)
    : setSensorSpot(moduleId, { label: spotLabel(target), place: target.place })
}
