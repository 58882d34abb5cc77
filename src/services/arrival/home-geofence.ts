import { savedText } from '@/lib/saved-record'
import { geofences } from '@/platform'

const GEOFENCE_TASK = 'zemi-geofence'

/** "1" once the phone has left the region. */
const left = savedText('zemi-hf-armed')

// The phone may start the app without a screen to tell of a crossing, and must find the task then.
geofences.define(GEOFENCE_TASK, async way => {
  if (way === 'out') await left.write('1')
})

/** Ends what an older version of the app may have begun: this one watches no region. */
export async function stopGeofence(): Promise<void> {
  if (await geofences.isStarted(GEOFENCE_TASK)) await geofences.stop(GEOFENCE_TASK)
}
