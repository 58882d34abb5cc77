import * as Location from 'expo-location'
import * as TaskManager from 'expo-task-manager'
import type { Geofences, LocationSwitch, Position } from '../contract'
import { asking } from './app-state'

export const locationSwitch: LocationSwitch = {
  isOn: () => Location.hasServicesEnabledAsync(),
  turnOn: () => asking(Location.enableNetworkProviderAsync()),
}

export async function currentPosition(): Promise<Position> {
  const { coords } = await Location.getCurrentPositionAsync({ accuracy: Location.Accuracy.Balanced })
  return { lat: coords.latitude, lng: coords.longitude }
}

export const geofences: Geofences = {
  define: (task, onCrossing) =>
    TaskManager.defineTask<{ eventType: Location.GeofencingEventType } | undefined>(
      task,
      async ({ data, error }) => {
        if (error || !data) return
        await onCrossing(data.eventType === Location.GeofencingEventType.Exit ? 'out' : 'in')
      },
    ),
  isStarted: task => Location.hasStartedGeofencingAsync(task),
  stop: task => Location.stopGeofencingAsync(task),
}
