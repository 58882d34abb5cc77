import type { HoursRange } from '@/model/access-hours/types'
import type { DoorButton } from '@/model/doors/door-buttons'
import type { DoorStyle } from '@/model/doors/door-styles'
import type { ReceiverProfileRecord } from '@/model/doors/parking-receivers'
import type { EndpointPlace } from '@/model/doors/places'
import type { AutoCloseRecord, DeviceRecord, DoorStateRecord } from '@/model/records/device-record'
import type { EndpointConfig, EndpointKind, ParkingSetupRecord } from '@/model/records/endpoint'
import { client } from '../session/http-client'

export interface EndpointChange {
  label?: string
  kind?: EndpointKind
  action?: number
  config?: EndpointConfig
  place?: EndpointPlace | null
  buttons?: DoorButton[]
  /** An empty record takes the style away. */
  style?: DoorStyle | Record<string, never>
}

export interface NewEndpoint {
  kind: EndpointKind
  label: string
  action: number
  place?: EndpointPlace | null
  config?: EndpointConfig
}

export interface DoorAnswer {
  parking_setup?: ParkingSetupRecord | null
  actuation_revision?: number
}

const endpointPath = (deviceId: number, endpointId: number) => `/devices/${deviceId}/endpoints/${endpointId}/`

const setSensor = (deviceId: number, body: object) =>
  client.patch<DeviceRecord>(`/devices/${deviceId}/sensor-endpoint/`, body)

/** The doors of a hub and the sensor that watches them. */
export const endpointsAPI = {
  createEndpoint: (deviceId: number, body: NewEndpoint) =>
    client.post(`/devices/${deviceId}/endpoints/`, body),
  updateEndpoint: (deviceId: number, endpointId: number, body: EndpointChange) =>
    client.patch<DoorAnswer>(endpointPath(deviceId, endpointId), body),
  deleteEndpoint: (deviceId: number, endpointId: number) => client.delete(endpointPath(deviceId, endpointId)),
  setAutoClose: (deviceId: number, endpointId: number, auto_close: { enabled: boolean; secs?: number }) =>
    client.patch<{ auto_close?: AutoCloseRecord }>(endpointPath(deviceId, endpointId), { auto_close }),
  holdAutoClose: (deviceId: number, endpointId: number, hold: boolean) =>
    client.post<AutoCloseRecord>(`${endpointPath(deviceId, endpointId)}auto-close/hold/`, { hold }),

  getParkingReceiverProfiles: () =>
    client.get<ReceiverProfileRecord[]>('/parking-receivers/', { timeout: 3000 }),
  saveParkingSetup: (deviceId: number, endpointId: number, body: ParkingSetupRecord) =>
    client.put<{ parking_setup?: ParkingSetupRecord }>(
      `${endpointPath(deviceId, endpointId)}parking-setup/`,
      body,
      { timeout: 8000 },
    ),

  setSensorEndpoint: (deviceId: number, endpoint: number | null) => setSensor(deviceId, { endpoint }),
  setSensorSpot: (deviceId: number, spot: { label: string; place: EndpointPlace }) =>
    setSensor(deviceId, { spot }),
  releaseSensor: (deviceId: number) => client.post(`/devices/${deviceId}/sensor-release/`),
  armDoor: (deviceId: number, armed: boolean) =>
    client.post<{ door?: DoorStateRecord }>(`/devices/${deviceId}/door-arm/`, { armed }),
  setDoorArmHours: (deviceId: number, hours: HoursRange[]) =>
    client.post<{ door: DoorStateRecord } | DoorStateRecord>(`/devices/${deviceId}/door-arm-hours/`, {
      hours,
    }),
}
