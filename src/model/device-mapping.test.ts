import { describe, expect, test } from 'vitest'
import { testDoor, testHub } from './test-hub'

const door = testDoor(7, 'entrance', 0)
const gate = testDoor(8, 'parking', 2)
const car = testDoor(9, 'car', 10)
const spot = testDoor(10, 'sensor', 20)

test.each([
  { right: 'all', grant: {}, ids: [7, 8, 9, 10] },
  { right: 'the door', grant: { can_control_garage: false }, ids: [7, 9] },
  { right: 'the garage', grant: { can_control_door: false }, ids: [8, 10] },
])('who may use $right sees no other outputs', ({ grant, ids }) => {
  const hub = testHub({ endpoints: [spot, car, gate, door] }, grant)
  expect(hub.endpoints.map(({ endpointId }) => endpointId)).toEqual(ids)
})

test('a user without a grant of their own may open doors but change nothing', () => {
  const hub = testHub({ endpoints: [door], owners: null })
  expect(hub).toMatchObject({
    myCanDoor: true,
    myCanGarage: true,
    myCanManageSettings: false,
    myCanInvite: false,
  })
  expect(hub.myRole).toBeUndefined()
})

test.each([
  {
    name: 'the one the server links',
    sent: { endpoints: [door, gate], sensor_endpoint: 8 },
    watched: [false, true],
  },
  {
    name: 'the only door, without a relay door',
    sent: { endpoints: [car, gate] },
    watched: [true, undefined],
  },
  {
    name: 'none of two gates',
    sent: { endpoints: [gate, { ...gate, id: 11 }] },
    watched: [undefined, undefined],
  },
])('the sensor watches $name', ({ sent, watched }) => {
  expect(testHub(sent).endpoints.map(({ doorContact }) => doorContact)).toEqual(watched)
})

describe('a hub without endpoint records', () => {
  const garage = { enabled: true, pulseMs: 800, openBtn: 1, closeBtn: 2, autoCloseSecs: 0 }

  test.each([
    { name: 'one without a garage', garage: { ...garage, enabled: false }, config: undefined },
    { name: 'one that closes by hand', garage, config: { pulseMs: 800 } },
    {
      name: 'one that closes by itself',
      garage: { ...garage, autoCloseSecs: 120 },
      config: { pulseMs: 800, closeAction: 3, autoCloseSecs: 120 },
    },
  ])('gets its doors from its settings: $name', ({ garage, config }) => {
    const [mainDoor, gate] = testHub({ config_data: { garage } }).endpoints
    expect(mainDoor).toMatchObject({ id: '4:door', action: 0, label: 'Entrance', doorContact: true })
    expect(gate?.config).toEqual(config)
    if (gate) expect(gate).toMatchObject({ id: '4:garage', action: 2, label: 'Parking' })
  })

  test.each([
    { name: ' Device A1B2C3D4 ', needsSetup: true, room: 'Tap to set up' },
    { name: '', needsSetup: true, room: 'Tap to set up' },
    { name: 'Device 2', needsSetup: false, room: '—' },
  ])('needs setting up while it is called "$name": $needsSetup', ({ name, needsSetup, room }) => {
    expect(testHub({ name })).toMatchObject({ needsSetup, room })
    expect(testHub({ name, endpoints: [door] }).needsSetup).toBe(false)
  })
})
