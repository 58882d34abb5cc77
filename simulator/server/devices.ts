import { worldTimeIso } from '../clock.ts'
import type { HoursRange } from '../tables.ts'
import { grantOf, isActive } from './access.ts'
import type { Account } from './accounts.ts'
import type { AutoClose } from './auto-close.ts'
import { deviceRecord } from './device-record.ts'
import { doorOf } from './doors.ts'
import type { Server } from './index.ts'
import type { App } from './subject.ts'

/** Door id to its ranges, or to the door whose ranges it shares. */
export type AccessHours = Record<string, HoursRange[] | { same_as: string }>

/** One person's access to one hub. Fields that are sent as they are carry the names of the wire. */
export interface Grant {
  account: number
  role: 'owner' | 'user' | 'viewer'
  can_control_door: boolean
  can_control_garage: boolean
  can_manage_settings: boolean
  can_invite: boolean
  granted_by: number | null
  /** From before the hub changed hands. */
  isInherited?: true
  created_at: string
  valid_from: string | null
  valid_until: string | null
  hours: AccessHours | null
  alarm_outside_hours: boolean
}

export interface Endpoint {
  id: number
  kind: 'entrance' | 'parking' | 'car' | 'ac' | 'sensor'
  label: string
  action: number
  order: number
  place: string | null
  config: Record<string, unknown>
  buttons: { action: number; role: string; label?: string; icon?: string }[]
  style: Record<string, unknown> | null
  /** A picture of the real door. */
  image_url: string | null
  parking_setup: Record<string, unknown> | null
  /** Changes whenever the door hangs on another output. */
  actuation_revision: number
  auto_close?: AutoClose
}

export interface Device {
  id: number
  /** The hub id, 8 hexadecimal digits. */
  device_id: string
  name: string
  room: string
  house: number
  /** What the hub last said of itself; 0 for one that never named its firmware. */
  ble_fw_version: number
  endpoints: Endpoint[]
  config_data: Record<string, unknown>
  wifi_ssid: string | null
  sensor_endpoint: number | null
  grants: Grant[]
}

export const records = () => ({ devices: [] as Device[] })

/** Both doors, for good, and nothing to say in the hub's affairs. */
export const newGrant = (account: number, rights: Partial<Grant> = {}): Grant => ({
  account,
  role: 'user',
  can_control_door: true,
  can_control_garage: true,
  can_manage_settings: false,
  can_invite: false,
  granted_by: null,
  created_at: worldTimeIso(),
  valid_from: null,
  valid_until: null,
  hours: null,
  alarm_outside_hours: false,
  ...rights,
})

export const ownerGrant = (account: number, rights: Partial<Grant> = {}) =>
  newGrant(account, {
    role: 'owner',
    can_manage_settings: true,
    can_invite: true,
    ...rights,
  })

export const newEndpoint = (
  door: Pick<Endpoint, 'id' | 'kind' | 'action'> & Partial<Endpoint>,
): Endpoint => ({
  label: '',
  order: door.id % 10,
  place: null,
  config: {},
  buttons: [],
  style: null,
  image_url: null,
  parking_setup: null,
  actuation_revision: 0,
  ...door,
})

export const newDevice = (
  hub: Pick<Device, 'id' | 'device_id' | 'name' | 'house' | 'grants'> & Partial<Device>,
): Device => ({
  room: '',
  ble_fw_version: 38,
  endpoints: [],
  config_data: {},
  wifi_ssid: null,
  sensor_endpoint: null,
  ...hub,
})

export function requests(app: App, server: Server) {
  const devicesOf = (account: Account) =>
    server.records.devices
      .filter(device => {
        const grant = grantOf(device, account)
        return grant && isActive(grant)
      })
      .sort((a, b) => a.id - b.id)

  app.get('/devices/', c =>
    c.json({ results: devicesOf(c.var.account).map(device => deviceRecord(server, c.var.account, device)) }),
  )

  app.get('/devices/doors/', c =>
    c.json({
      doors: devicesOf(c.var.account).map(device => ({
        device: device.id,
        door: doorOf(server, device),
        sensor_endpoint: device.sensor_endpoint,
      })),
    }),
  )
}
