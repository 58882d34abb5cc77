import { savedRecord } from '@/lib/saved-record'
import type { HubKey } from '@/model/records/module'
import { numbersByHub } from '../base/saved-maps'
import type { DeviceStoreApi } from '../base/slice'

/** When this phone had a hub let its sensor go: what the server still says of the door is old. */
export const savedReleased = savedRecord('zemi-sensor-released', numbersByHub)
/** Installed by this phone, until the sensor itself tells. */
export const savedSensorFw = savedRecord('zemi-sensor-fw-installed', numbersByHub)

export function noteReleased({ getState, setState }: DeviceStoreApi, hub: HubKey): void {
  const sensorReleased = { ...getState().sensorReleased, [hub]: Date.now() }
  setState({ sensorReleased })
  savedReleased.write(sensorReleased).catch(() => {})
}

export function forgetReleased({ getState, setState }: DeviceStoreApi, hub: HubKey): void {
  const { [hub]: at, ...sensorReleased } = getState().sensorReleased
  if (at === undefined) return
  setState({ sensorReleased })
  savedReleased.write(sensorReleased).catch(() => {})
}

export function noteSensorFw({ getState, setState }: DeviceStoreApi, hub: HubKey, version: number): void {
  const sensorFwInstalled = { ...getState().sensorFwInstalled, [hub]: version }
  setState({ sensorFwInstalled })
  savedSensorFw.write(sensorFwInstalled).catch(() => {})
}

export function forgetSensorFw({ getState, setState }: DeviceStoreApi, hub: HubKey): void {
  const { [hub]: version, ...sensorFwInstalled } = getState().sensorFwInstalled
  if (version === undefined) return
  setState({ sensorFwInstalled })
  savedSensorFw.write(sensorFwInstalled).catch(() => {})
}
