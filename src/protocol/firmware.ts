import { otaChunkSize } from './tables'

// The lowest hub firmware that can do each thing.
export const ALLOWLIST_V2_FW = 4
export const BLE_BURST_MIN_FW = 5
/** Keeps the link open after a command, so that it can stay warm. */
export const BLE_MULTI_CONN_MIN_FW = 6
export const BLE_DOOR_MIN_FW = 13
/** Takes the Wi-Fi and broker commands. */
export const BLE_NET_MIN_FW = 14
export const BLE_OTA_DEFLATE_MIN_FW = 17
/** From here on a hub takes nothing but the scoped key list. */
export const ALLOWLIST_V3_FW = 20
/** Answers "accepted" to the pair command only when the sensor is linked. */
export const BLE_SENSOR_TWO_PHASE_MIN_FW = 21
export const BLE_AUX_RELAY_MIN_FW = 23
export const BLE_SELECT_STROBE_MIN_FW = 24
export const BLE_RF_CAR_MIN_FW = 24
export const BLE_SENSOR_TELEMETRY_MIN_FW = 25
export const BLE_WIFI_TRIAL_MIN_FW = 26
export const BLE_KEYPAD_TABLE_MIN_FW = 27
export const BLE_HOURS_MIN_FW = 37
/** Learns radio codes for its remote buttons. */
export const BLE_RF_BUTTON_MIN_FW = 38

export function canSetUpWifi(
  module: { bleEnabled: boolean; myRole?: string },
  hubFirmware: number | undefined,
  allowNonOwners = false,
): boolean {
  const mayConfigure = allowNonOwners || module.myRole === 'owner'
  return module.bleEnabled && mayConfigure && (hubFirmware ?? 0) >= BLE_NET_MIN_FW
}

/** The first firmware can't update itself. */
export const otaUpdateAvailable = (installed: number | null | undefined, latest: number | null | undefined) =>
  installed != null && latest != null && installed >= 2 && installed < latest

export interface OtaChunk {
  offset: number
  length: number
  withResponse: boolean
}

/** Every 16th write waits for the hub, so that the phone never runs far ahead of it. */
export const planOtaChunks = (size: number, mtu: number) => plan(size, otaChunkSize(mtu), 16)

/** The hub passes these on over a slower radio. */
export const planSensorOtaChunks = (size: number, mtu: number) =>
  plan(size, Math.max(20, Math.min(480, mtu - 3)), 8)

function plan(size: number, chunk: number, acknowledgeEvery: number): OtaChunk[] {
  const count = Math.max(0, Math.ceil(size / chunk))
  return Array.from({ length: count }, (_, i) => ({
    offset: i * chunk,
    length: Math.min(chunk, size - i * chunk),
    withResponse: (i + 1) % acknowledgeEvery === 0 || i === count - 1,
  }))
}
