import type { Hono } from 'hono'
import { grantOf, isActive, openDevice } from './access.ts'
import type { Env } from './answers.ts'
import { eventPage } from './events.ts'
import { personOf } from './houses.ts'
import type { ServerHubs } from './hubs.ts'
import type { Lists } from './lists.ts'
import type { Account, Device, Event, Grant, Records } from './records.ts'

export function devices(app: Hono<Env>, records: Records, hubs: ServerHubs, lists: Lists) {
  const devicesOf = (account: Account) => records.devices.filter(device => grantOf(device, account))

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

  app.get('/devices/events/mine/', c => {
    const { id } = c.var.account
    const concernsUser = ({ account, event_type, event_data }: Event) =>
      !isDoorEvent(event_type) && (account === id || event_data.target_user_id === id)
    return c.json(eventPage(c, records, concernsUser))
  })

  app.get('/devices/:device/events/', c => {
    const { device } = openDevice(records, c.var.account, c.req.param('device'))
    const endpoint = c.req.query('endpoint')
    return c.json(
      eventPage(
        c,
        records,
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
      allowlist_version: lists.keys(device).version,
      hours_version: lists.hours(device).version,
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
    const hasSensor = sensor_endpoint !== null || (hub?.isOnline && hub.door.paired)
    if (!hasSensor) return undefined
    const isWatched = hub?.isOnline && hub.door.paired && hub.door.open !== null
    return {
      state: isWatched ? (hub.door.open ? 'open' : 'closed') : null,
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

const isDoorEvent = (type: string) => type.startsWith('door_')
