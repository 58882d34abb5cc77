import type { HoursRange } from '../tables.ts'
import { grantOf, isActive, openDevice } from './access.ts'
import { type Account, personOf } from './accounts.ts'
import { eventPage } from './events.ts'
import type { Server } from './index.ts'
import { hoursTable, keyList } from './lists.ts'
import type { App } from './subject.ts'

/** Door id to its ranges, or to the door whose ranges it shares. */
export type AccessHours = Record<string, HoursRange[] | { same_as: string }>

/** One person's access to one hub. Fields that are sent as they are carry the names of the wire. */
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

export const records = () => ({ devices: [] as Device[] })

/** Both doors, for good, and nothing to say in the hub's affairs. */
export const newGrant = (account: number, rights: Partial<Grant> = {}): Grant => ({
  account,
  role: 'user',
  can_control_door: true,
  can_control_garage: true,
  can_manage: false,
  can_manage_settings: false,
  can_invite: false,
  granted_by: null,
  created_at: new Date().toISOString(),
  valid_from: null,
  valid_until: null,
  hours: null,
  alarm_outside_hours: false,
  ...rights,
})

export const ownerGrant = (account: number, rights: Partial<Grant> = {}) =>
  newGrant(account, {
    role: 'owner',
    can_manage: true,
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
  const { records, hubs } = server
  const devicesOf = (account: Account) =>
    records.devices.filter(device => grantOf(device, account)).sort((a, b) => a.id - b.id)

  app.get('/devices/', c =>
    c.json({ results: devicesOf(c.var.account).map(device => recordFor(c.var.account, device)) }),
  )

  app.get('/devices/doors/', c =>
    c.json({
      doors: devicesOf(c.var.account).map(device => ({
        device: device.id,
        door: doorOf(device),
        sensor_endpoint: device.sensor_endpoint,
      })),
    }),
  )

  app.get('/devices/:device/events/', c => {
    const { device } = openDevice(server, c.var.account, c.req.param('device'))
    const endpoint = c.req.query('endpoint')
    return c.json(
      eventPage(
        c,
        server,
        event => event.device === device.id && (!endpoint || String(event.endpoint) === endpoint),
      ),
    )
  })

  function recordFor(account: Account, device: Device) {
    const { grants, ...fields } = device
    const mine = grantOf(device, account)!
    const hub = hubs.get(device.device_id)
    const lastSeen = hub?.isOnline ? new Date().toISOString() : null
    return {
      ...fields,
      // A hub that never named its firmware has no number here.
      ble_fw_version: device.ble_fw_version || undefined,
      device_type: 'hub',
      serial_number: `ZH-${device.device_id.toUpperCase()}`,
      hardware_version: '2',
      firmware_version: String(device.ble_fw_version),
      endpoints: device.endpoints.map(endpoint => ({
        ...endpoint,
        image_url: null,
        parking_setup: null,
        actuation_revision: 0,
      })),
      owners: grants.map(ownerRecord),
      my_can_invite: mine.can_invite,
      my_alarm_outside_hours: mine.alarm_outside_hours,
      allowlist_version: keyList(server, device).version,
      hours_version: hoursTable(server, device).version,
      keypad_table_version: null,
      last_seen: lastSeen,
      last_heartbeat: lastSeen,
      door: doorOf(device),
    }
  }

  const person = (id: number | null) => {
    const account = records.accounts.find(candidate => candidate.id === id)
    return account ? personOf(account) : null
  }

  const ownerRecord = (grant: Grant) => {
    const { account, hours, ...fields } = grant
    return {
      ...fields,
      user: person(account),
      granted_by: person(grant.granted_by),
      is_active_now: isActive(grant),
      ...(hours && { hours }),
    }
  }

  /** Only a hub with a door sensor has a door state. */
  function doorOf({ device_id, sensor_endpoint }: Device) {
    const hub = hubs.get(device_id)
    const door = hub?.door.state
    const hasSensor = sensor_endpoint !== null || (hub?.isOnline && door?.paired)
    if (!hasSensor) return undefined
    const isWatched = hub?.isOnline && door?.paired && door.open !== null
    return {
      state: isWatched ? (door.open ? 'open' : 'closed') : null,
      changed_age_s: null,
      source: 'lock',
      seen_age_s: isWatched ? 0 : null,
      heartbeat_age_s: hub?.isOnline ? 0 : null,
      lock_online: hub?.isOnline ?? false,
      armed: false,
      alarm_age_s: null,
      link_lost: false,
    }
  }
}
