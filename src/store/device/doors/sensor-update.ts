import type { OtaError } from '@/ble/firmware/ota-error'
import { runSensorOta, type SensorOtaPhase } from '@/ble/firmware/sensor-ota'
import { getSensorFirmwareImage, getSensorFirmwareLatest } from '@/core/api/firmware'
import { reportSensorTelemetry } from '@/core/api/telemetry'
import { holdOtaReload } from '@/core/update-policy/bundle'
import { tr } from '@/i18n/lookup'
import { mapChanged } from '@/lib/map-changed'
import { Run } from '@/lib/run'
import { sensorFwOf, sensorUpdateOffered } from '@/model/door-state/sensor-firmware'
import { type ByHub, type HubKey, hubKey, type Module } from '@/model/records/module'
import { shouldReportSensor } from '@/protocol/info-text'
import { moduleOf } from '../base/modules'
import type { DeviceStoreApi, Slice } from '../base/slice'
import { noteSensorFw, savedSensorFw } from './sensor-records'

export interface SensorUpdateState {
  /** Installed by this phone, until the sensor itself tells. */
  sensorFwInstalled: ByHub<number>
  /** The one update of a door sensor that can run at a time. */
  sensorOta: { hub: HubKey; phase: SensorOtaPhase; sent: number; total: number } | null
}

export interface SensorUpdateActions {
  /** Brings a hub's door sensor its newest firmware. Toasts tell how it went. */
  updateDoorSensor(moduleId: string): Promise<void>
}

/** The hub's sensor has newer firmware. */
const IS_NEWER = 2
const LONGEST_REASON = 90
const KEEP_AWAKE = 'sensor-update'

let running: Run | undefined

export const sensorUpdate: Slice<SensorUpdateState, SensorUpdateActions> = {
  initial: { sensorFwInstalled: {}, sensorOta: null },
  actions: (_set, get, store) => ({
    async updateDoorSensor(moduleId) {
      const module = moduleOf(store, moduleId)
      if (!module || running) return
      const run = new Run()
      running = run
      // Its owner is on the way to the door, which wakes the sensor.
      run.keepAwake(KEEP_AWAKE)
      const letReload = holdOtaReload('firmware update')
      try {
        const text = await update(store, module, run.signal)
        if (run.isCurrent) get().showToast(text)
      } finally {
        letReload()
        run.end()
        if (running === run) {
          running = undefined
          store.setState({ sensorOta: null })
        }
      }
    },
  }),
  /** An update belongs to whoever started it. */
  forget() {
    running?.end()
    running = undefined
    savedSensorFw.clear().catch(() => {})
  },
}

/** Answers what to tell of it. */
async function update(store: DeviceStoreApi, module: Module, signal: AbortSignal): Promise<string> {
  const { getState, setState } = store
  const hub = hubKey(module)
  const release = await getSensorFirmwareLatest().catch(() => undefined)
  if (!release?.version || signal.aborted) return tr('door.updateUnavailable')
  const { version, manifest, size } = release
  const { deviceDoor, sensorFwInstalled } = getState()
  const installed = sensorFwOf(module, deviceDoor[hub], sensorFwInstalled[hub])
  if (!sensorUpdateOffered(version, installed))
    return tr('door.updateUpToDate', { v: String(installed ?? version) })

  setState({ sensorOta: { hub, phase: 'connecting', sent: 0, total: size } })
  const image = await getSensorFirmwareImage().catch(() => undefined)
  // Between the two requests a new release may have come: its image doesn't fit this manifest.
  if (image?.version !== version || signal.aborted) return tr('door.updateUnavailable')

  const tell = (event: object) => {
    if (shouldReportSensor(getState().deviceNet[hub]))
      reportSensorTelemetry(module.deviceId, { events: [{ reason: 'sensor_ota', version, ...event }] })
  }
  try {
    await runSensorOta(
      module.canonicalId,
      { bytes: image.bytes, manifest },
      { signal, onProgress: progress => setState({ sensorOta: { hub, ...progress } }) },
    )
  } catch (error) {
    const { kind, code, message } = error as OtaError
    if (signal.aborted) return ''
    if (kind !== 'cancelled') tell({ ok: false, code })
    if (code === IS_NEWER) return tr('door.updateNewer')
    const reason = message ? ` [${message.slice(0, LONGEST_REASON)}]` : ''
    return tr('door.updateFailed') + reason
  }
  if (signal.aborted) return ''
  tell({ ok: true })
  reportSensorTelemetry(module.deviceId, { sensor_fw: version })
  noteSensorFw(store, hub, version)
  setState(({ modules, deviceDoor: doors }) => ({
    modules: mapChanged(modules, known =>
      known.id === module.id ? { ...known, sensorFwVersion: version } : known,
    ),
    deviceDoor: doors[hub] ? { ...doors, [hub]: { ...doors[hub], fwVer: version } } : doors,
  }))
  return tr('door.updateDone')
}
