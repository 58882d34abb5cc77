import type { DeviceConfigRecord, DeviceRecord, DoorRowRecord } from '@/model/records/device-record'
import type { EndpointConfig } from '@/model/records/endpoint'
import { client, type RequestLimits } from '../session/http-client'
import { installerHeader } from './installer'
import { listOf } from './list-of'
import type { AllowlistRecord } from './unlocking'

export interface ClaimRequest {
  /** The hub id, 8 upper-case hex digits. */
  device_id: string
  house: number
  endpoints: ClaimEndpoint[]
}

export interface ClaimEndpoint {
  kind: 'entrance' | 'parking'
  label: string
  action: number
  config?: EndpointConfig
}

export interface DeviceChange {
  name?: string
  room?: string
  house?: number | null
  config_data?: DeviceConfigRecord
}

/** May bring the key list that empties the hub's own. */
export interface RemovedDevice {
  version?: number
  reset_blob?: string
  reset_blob_v2?: string
  reset_blob_v3?: string
}

export interface RadioCode {
  /** 1 to 4. */
  button: number
  /** Hexadecimal. For the hub's owners only: whoever reads it can open the gate with a remote of their own. */
  code: string
  /** Pulse width in µs. */
  t: number
  updated_at: string
}

export type BenchAllowlistRequest = { device_id: string; wipe?: boolean; min_version?: number }

export const hubsAPI = {
  getDevices: (limits: RequestLimits = {}) => client.get('/devices/', limits).then(listOf<DeviceRecord>),
  getDoors: (limits: RequestLimits = {}) =>
    client.get<{ doors?: DoorRowRecord[] }>('/devices/doors/', limits),
  claimDevice: (body: ClaimRequest) => client.post<{ id: number }>('/devices/claim/', body),
  /** Answers the ids of those that anybody may claim. */
  claimable: (device_ids: string[]) =>
    client.post<{ claimable?: unknown }>('/devices/claimable/', { device_ids }, { timeout: 5000 }),
  benchAllowlist: (body: BenchAllowlistRequest) =>
    client.post<AllowlistRecord>('/devices/bench-allowlist/', body),
  provisionBroker: (deviceId: number) =>
    client.post<{ password: string }>(`/devices/${deviceId}/broker-credentials/`, {}),
  status: (deviceId: number) =>
    client.get<{ last_heartbeat?: string | null }>(`/devices/${deviceId}/status/`),
  updateDevice: (deviceId: number, body: DeviceChange) => client.patch(`/devices/${deviceId}/`, body),
  removeDevice: (deviceId: number) => client.delete<RemovedDevice | undefined>(`/devices/${deviceId}/`),
  radioCodes: (deviceId: number) => client.get<{ codes?: RadioCode[] }>(`/devices/${deviceId}/radio-codes/`),
  setRadioCode: (deviceId: number, button: number, code: string, t: number, installerToken: string) =>
    client.put(`/devices/${deviceId}/radio-codes/`, { button, code, t }, installerHeader(installerToken)),
  removeRadioCode: (deviceId: number, button: number, installerToken: string) =>
    client.delete(`/devices/${deviceId}/radio-codes/`, {
      data: { button },
      ...installerHeader(installerToken),
    }),
}
