import type { Device, Endpoint, Event, Grant, Records } from './records.ts'

const MINUTE = 60_000
const DAY = 1440 * MINUTE

const SARA = 1 // owns the house and its hubs
const REZA = 2 // lives there
const NEDA = 3 // may use the garage on working days, for two months

/** A family with a hub of each firmware: what there is to see without setting anything up. */
export function household(now = Date.now()): Records {
  const ago = (ms: number) => new Date(now - ms).toISOString()

  const grant = (account: number, rights: Partial<Grant>): Grant => ({
    account,
    role: 'user',
    can_control_door: true,
    can_control_garage: true,
    can_manage: false,
    can_manage_settings: false,
    can_invite: false,
    granted_by: SARA,
    created_at: ago(90 * DAY),
    valid_from: null,
    valid_until: null,
    hours: null,
    alarm_outside_hours: false,
    ...rights,
  })
  const owner = grant(SARA, {
    role: 'owner',
    can_manage: true,
    can_manage_settings: true,
    can_invite: true,
    granted_by: null,
  })
  const member = grant(REZA, {})
  const garageGuest = grant(NEDA, {
    can_control_door: false,
    created_at: ago(3 * DAY),
    valid_until: new Date(now + 60 * DAY).toISOString(),
    hours: { 52: [{ days: 31, start: 480, end: 1200 }] },
  })

  const device = (
    id: number,
    hub: Pick<Device, 'device_id' | 'name' | 'ble_fw_version'> & Partial<Device>,
  ) => ({
    id,
    room: '',
    house: 1,
    endpoints: [],
    config_data: {},
    wifi_ssid: null,
    sensor_endpoint: null,
    grants: [{ ...owner }, { ...member }],
    ...hub,
  })
  const endpoint = (id: number, door: Pick<Endpoint, 'kind' | 'action'> & Partial<Endpoint>): Endpoint => ({
    id,
    label: '',
    order: id % 10,
    place: null,
    config: {},
    buttons: [],
    style: null,
    ...door,
  })

  let lastEvent = 0
  const event = (minutesAgo: number, account: number | null, event_type: string, rest: Partial<Event>) => ({
    id: ++lastEvent,
    event_type,
    event_data: {},
    account,
    created_at: ago(minutesAgo * MINUTE),
    device: null,
    endpoint: null,
    house: null,
    ...rest,
  })

  return {
    accounts: [
      person(SARA, '989121110001', 'Sara', 'Amini', 'sara-home'),
      person(REZA, '989121110002', 'Reza', 'Amini', 'reza-home'),
      person(NEDA, '989121110003', 'Neda', 'Karimi', null),
    ],
    keys: [],
    houses: [
      {
        id: 1,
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
      // Predates doors of its own: the app makes its main door up.
      device(1, {
        device_id: '10a4c0de',
        name: 'Storeroom',
        ble_fw_version: 0,
        config_data: { doorPulseMs: 800 },
      }),
      device(2, {
        device_id: '20b7e012',
        name: 'Back door',
        ble_fw_version: 12,
        endpoints: [endpoint(21, { kind: 'entrance', action: 0, label: 'Back door' })],
      }),
      device(3, {
        device_id: '30c4d819',
        name: 'Shop',
        ble_fw_version: 19,
        endpoints: [
          endpoint(31, {
            kind: 'parking',
            action: 1,
            place: 'shop',
            config: { pulseMs: 500 },
            buttons: [
              { action: 1, role: 'open' },
              { action: 2, role: 'stop' },
              { action: 3, role: 'close' },
            ],
            style: { type: 'shutter' },
          }),
        ],
      }),
      device(4, {
        device_id: '40d3e521',
        name: 'Building',
        room: 'Ground floor',
        ble_fw_version: 21,
        wifi_ssid: 'Yas-Home',
        endpoints: [endpoint(41, { kind: 'entrance', action: 0, label: 'Entrance' })],
        sensor_endpoint: 41,
      }),
      device(5, {
        device_id: '50e5fa38',
        name: 'Garage',
        ble_fw_version: 38,
        wifi_ssid: 'Yas-Home',
        endpoints: [
          endpoint(51, { kind: 'entrance', action: 0, place: 'home', label: 'Entrance 2' }),
          endpoint(52, { kind: 'parking', action: 1, label: 'Parking', config: { pulseMs: 500 } }),
        ],
        sensor_endpoint: 52,
        grants: [{ ...owner }, { ...member }, garageGuest],
      }),
    ],
    events: [
      event(4 * 1440, SARA, 'device_claimed', { device: 5 }),
      event(3 * 1440, SARA, 'access_granted', {
        device: 5,
        event_data: {
          target_user_id: NEDA,
          target_name: 'Neda Karimi',
          can_control_door: false,
          can_control_garage: true,
        },
      }),
      event(3 * 1440, SARA, 'house_member_added', {
        house: 1,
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

const person = (
  id: number,
  phone: string,
  first_name: string,
  last_name: string,
  password: string | null,
) => ({
  id,
  phone,
  first_name,
  last_name,
  password,
  is_tester: false,
  is_platform_admin: false,
})
