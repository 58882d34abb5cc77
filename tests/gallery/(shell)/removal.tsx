/*
 * Drives the dialogs for removing a device or a door, and a picker for the sensor's door, against
 * one made-up hub. The hub is put into the store when the module loads, before the first render,
 * under the same key that `release` uses later. The buttons either ask for a removal or change
 * what an open dialog depends on: the list of doors or the state of the sensor's release.
 */
import { useState } from 'react'
import { useDeviceRemoval } from '@/features/hubs/removal/device-removal'
import { SensorTargetPicker } from '@/features/hubs/sensor/sensor-target-picker'
import { currentSensorTarget } from '@/model/door-state/sensor-target'
import { deviceToModule } from '@/model/records/device-mapping'
import { hubKey } from '@/model/records/module'
import type { SensorReleaseState } from '@/store/device/doors/sensor-release'
import { useStore } from '@/store/device-store'
import { GlassCard, GlassScreen } from '@/ui/glass'
import { space } from '@/ui/theme'
import { Button } from '@/ui/ui'

const LATER_MS = 2000

/**
 * Door 41 carries the sensor and is also the one the page asks to remove, so these ids must agree.
 */
const hub = deviceToModule({
  id: 4,
  device_id: '40d3e521',
  name: 'Building',
  endpoints: [
    { id: 41, kind: 'entrance', action: 0, order: 1, label: 'Entrance' },
    { id: 42, kind: 'parking', action: 1, order: 2, label: 'Parking' },
  ],
  sensor_endpoint: 41,
})
// The hub has agreed to let its sensor go, and waits to hear it.
useStore.setState({ modules: [hub], deviceDoor: { [hubKey(hub)]: { open: null, releasing: true } } })

/**
 * Replaces the whole `sensorRelease` map, leaving this hub as its only entry.
 */
const release = (state: SensorReleaseState) => useStore.setState({ sensorRelease: { [hubKey(hub)]: state } })

/** What is asked and told while a door or a device goes, and where a sensor hangs. */
export default function Removal() {
  // Kept apart from the hub so that it can shrink: two seconds after the press only door 41 is
  // left, which gives time to open a dialog first.
  const [doors, setDoors] = useState(hub.endpoints)
  const [target, setTarget] = useState(currentSensorTarget(hub))
  // The hook returns its dialogs as `modals`, and they must be rendered for the questions to
  // appear. The callback does nothing here.
  const { askRemoveDevice, askRemoveDoor, modals } = useDeviceRemoval(hub, doors, () => {})
  return (
    <GlassScreen contentStyle={{ gap: space.md }}>
      <Button title="Remove the device" onPress={askRemoveDevice} />
      <Button title="Remove a door" onPress={() => askRemoveDoor(41)} />
      <Button
        title="Another door goes soon"
        onPress={() => setTimeout(() => setDoors(hub.endpoints.slice(0, 1)), LATER_MS)}
      />
      <Button title="Waiting for the sensor" variant="secondary" onPress={() => release('waiting')} />
      <Button title="The sensor sleeps" variant="secondary" onPress={() => release('timeout')} />
      <Button title="The hub is away" variant="secondary" onPress={() => release('unreached')} />
      <GlassCard style={{ padding: space.lg }}>
        <SensorTargetPicker module={hub} value={target} onChange={setTarget} />
      </GlassCard>
      {modals}
    </GlassScreen>
  )
}
