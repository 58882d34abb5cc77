import { expect, test } from 'vitest'
import { base64ToBytes } from '@/lib/bytes'
import { testDoor, testHub } from '../records/test-hub'
import { endpointCmd, opensWithoutApp, parkingCmd } from './gate-commands'

const bytesOf = (command: string | null) => command && [...base64ToBytes(command)]

test('a gate is opened with its open button, for at least 300 ms', () => {
  const gate = testDoor(1, 'parking', 2, {
    config: { pulseMs: 100 },
    buttons: [
      { action: 1, role: 'close' },
      { action: 3, role: 'open' },
    ],
  })
  const hub = testHub({ endpoints: [gate] })
  expect(bytesOf(endpointCmd(hub, hub.endpoints[0]!))).toEqual([3, 0x01, 0x2c, 0x80, 0, 0])
  expect(endpointCmd({ ...hub, myCanGarage: false }, hub.endpoints[0]!)).toBeNull()
})

test("a module's first gate on a remote button is taken", () => {
  const hub = testHub({
    endpoints: [testDoor(1, 'entrance', 0), testDoor(2, 'parking', 0), testDoor(3, 'parking', 4)],
    config_data: { garage: { pulseMs: 1000 } },
  })
  expect(bytesOf(parkingCmd(hub))).toEqual([4, 0x03, 0xe8, 0x80, 0, 0])
  expect(parkingCmd({ ...hub, endpoints: [] })).toBeNull()
})

test('widgets and tags get the main door and gates, and no door for which the main one would open', () => {
  const hub = testHub({
    endpoints: [
      testDoor(1, 'entrance', 0),
      testDoor(2, 'parking', 3),
      testDoor(3, 'entrance', 10),
      testDoor(4, 'ac', 0),
      testDoor(5, 'car', 0),
    ],
  })
  const handed = hub.endpoints.filter(endpoint => opensWithoutApp(hub, endpoint))
  expect(handed.map(({ endpointId }) => endpointId)).toEqual([1, 2])
})
