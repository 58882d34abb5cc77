/** What the server keeps. Fields that are sent as they are carry the names of the wire. */
import type { HoursRange } from '../tables.ts'

export interface Account {
  id: number
  /** Digits only, country code first. */
  phone: string
  first_name: string
  last_name: string
  password: string | null
  is_tester: boolean
  is_platform_admin: boolean
}

/** A phone's unlock key. Version 1 is what old apps registered: a key that is not bound to its account. */
export interface PhoneKey {
  account: number
  key_hash: string
  public_key: string
  label: string
  created_at: string
  credential_version: 1 | 2
}

export interface House {
  id: number
  name: string
  address: string
  members: { account: number; role: 'owner' | 'member' | 'guest'; can_invite_members: boolean }[]
}

/** Door id to its ranges, or to the door whose ranges it shares. */
export type AccessHours = Record<string, HoursRange[] | { same_as: string }>

/** One person's access to one hub. */
export interface Grant {
  account: number
  role: 'owner' | 'user' | 'viewer'
  can_control_door: boolean
  can_control_garage: boolean
  can_manage: boolean
  can_manage_settings: boolean
  can_invite: boolean
  granted_by: number | null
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

export interface Event {
  id: number
  event_type: string
  event_data: Record<string, unknown>
  account: number | null
  created_at: string
  device: number | null
  endpoint: number | null
  house: number | null
}

export interface Records {
  accounts: Account[]
  keys: PhoneKey[]
  houses: House[]
  devices: Device[]
  events: Event[]
}

export const nextId = (records: { id: number }[]) => Math.max(0, ...records.map(record => record.id)) + 1
