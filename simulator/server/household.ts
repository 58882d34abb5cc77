import type { Account } from './accounts.ts'
import { newDevice, newEndpoint, newGrant, ownerGrant } from './devices.ts'
import type { Event } from './events.ts'
import { SCENES } from './scenes.ts'
import { newRecords, type Records } from './subjects.ts'

const MINUTE = 60_000
const DAY = 1440 * MINUTE

const SARA = 1 // owns the house and its hubs
const REZA = 2 // lives there
const NEDA = 3 // may use the garage on working days, for two months

const YAS_ALLEY = 1

const person = (id: number, phone: string, first_name: string, last_name: string, password: string | null) =>
  ({
    id,
    phone,
    first_name,
    last_name,
    password,
    is_tester: false,
    is_platform_admin: false,
  }) satisfies Account

const ago = (ms: number, now: number) => new Date(now - ms).toISOString()

const family = (now: number) => {
  const created_at = ago(90 * DAY, now)
  return [ownerGrant(SARA, { created_at }), newGrant(REZA, { created_at, granted_by: SARA })]
}

/** A family whose entrance and garage have a hub each: what somebody who tries the app finds. */
export function familyHome(now = Date.now()): Records {
  let lastEvent = 0
  const event = (minutesAgo: number, account: number | null, event_type: string, rest: Partial<Event>) => ({
    id: ++lastEvent,
    event_type,
    event_data: {},
    account,
    created_at: ago(minutesAgo * MINUTE, now),
    device: null,
    endpoint: null,
    house: null,
    ...rest,
  })
  const garageGuest = newGrant(NEDA, {
    can_control_door: false,
    granted_by: SARA,
    created_at: ago(3 * DAY, now),
    valid_until: ago(-60 * DAY, now),
    hours: { 52: [{ days: 31, start: 480, end: 1200 }] },
  })

  return {
    ...newRecords(),
    accounts: [
      person(SARA, '989121110001', 'Sara', 'Amini', 'sara-home'),
      { ...person(REZA, '989121110002', 'Reza', 'Amini', 'reza-home'), is_tester: true },
      person(NEDA, '989121110003', 'Neda', 'Karimi', null),
    ],
    houses: [
      {
        id: YAS_ALLEY,
        name: 'Yas Alley',
        address: '12 Yas Alley, Tehran',
        members: [
          { account: SARA, role: 'owner', can_invite_members: true },
          { account: REZA, role: 'member', can_invite_members: false },
          { account: NEDA, role: 'guest', can_invite_members: false },
        ],
      },
    ],
    devices: [
      newDevice({
        id: 4,
        device_id: '40d3e521',
        name: 'Building',
        room: 'Ground floor',
        house: YAS_ALLEY,
        ble_fw_version: 21,
        wifi_ssid: 'Yas-Home',
        endpoints: [newEndpoint({ id: 41, kind: 'entrance', action: 0, label: 'Entrance' })],
        sensor_endpoint: 41,
        grants: family(now),
      }),
      newDevice({
        id: 5,
        device_id: '50e5fa38',
        name: 'Garage',
        house: YAS_ALLEY,
        ble_fw_version: 38,
        wifi_ssid: 'Yas-Home',
        endpoints: [
          newEndpoint({ id: 51, kind: 'entrance', action: 0, place: 'home', label: 'Flat' }),
          newEndpoint({ id: 52, kind: 'parking', action: 1, label: 'Parking', config: { pulseMs: 500 } }),
        ],
        sensor_endpoint: 52,
        grants: [...family(now), garageGuest],
      }),
    ],
    events: [
      event(4 * 1440, SARA, 'device_claimed', { device: 5 }),
      event(3 * 1440, SARA, 'access_granted', {
        device: 5,
        event_data: {
          target_user_id: NEDA,
          target_name: 'Neda Karimi',
          device_name: 'Garage',
          can_control_door: false,
          can_control_garage: true,
        },
      }),
      event(3 * 1440, SARA, 'house_member_added', {
        house: YAS_ALLEY,
        event_data: { target_user_id: NEDA, target_name: 'Neda Karimi', house_name: 'Yas Alley' },
      }),
      event(1500, null, 'auto_close_missed', {
        device: 5,
        endpoint: 52,
        event_data: { reason: 'no_answer' },
      }),
      event(300, REZA, 'door_unlock', { device: 4, endpoint: 41, event_data: { method: 'remote' } }),
      event(95, NEDA, 'door_unlock', { device: 5, endpoint: 52, event_data: { method: 'ble' } }),
      event(20, SARA, 'door_unlock', { device: 4, endpoint: 41, event_data: { method: 'ble' } }),
    ],
  }
}

/** The same family with a hub of each kind of firmware, for tests. */
export function household(now = Date.now()): Records {
  const records = familyHome(now)
  SCENES['older hubs'](records, records.accounts[0]!)
  return records
}
