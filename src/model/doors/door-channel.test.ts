import { expect, test } from 'vitest'
import type { RemoteAction } from '@/protocol/lock-protocol'
import { testDoor, testHub } from '../records/test-hub'
import { doorChannelAvailability, hasHold, pickNewDoorChannel, readyDoors } from './door-channel'

test.each([
  { kind: 'entrance', action: 0, holds: true },
  { kind: 'entrance', action: 3, holds: false },
  { kind: 'parking', action: 4, holds: true },
  { kind: 'parking', action: 0, holds: false },
  { kind: 'car', action: 10, holds: true },
  { kind: 'ac', action: 0, holds: false },
  { kind: 'sensor', action: 20, holds: false },
] as const)('an output of kind $kind on $action has a hold control: $holds', ({ holds, ...output }) => {
  expect(hasHold(output)).toBe(holds)
})

const remotes = (...actions: RemoteAction[]) => actions.map(action => testDoor(action + 1, 'parking', action))

test.each([
  { name: 'no doors but those made up', doors: [], relay: 0, remote: 1 },
  { name: 'gates on buttons 1 and 3', doors: remotes(1, 3), relay: 0, remote: 2 },
  { name: 'no free output', doors: [testDoor(1, 'entrance', 0), ...remotes(1, 2, 3, 4)] },
  {
    name: 'a gate with a button to close and one to stop',
    doors: remotes(1).map(gate => ({
      ...gate,
      buttons: [
        { action: 1, role: 'open' },
        { action: 2, role: 'close' },
        { action: 3, role: 'stop' },
      ],
    })),
    relay: 0,
    remote: 4,
  },
  {
    name: 'an older gate whose settings name the button that closes it',
    doors: remotes(1).map(gate => ({ ...gate, config: { closeAction: 2 as const } })),
    relay: 0,
    remote: 3,
  },
  { name: 'a spot for a sensor', doors: [testDoor(1, 'sensor', 20)], relay: 0, remote: 1 },
  { name: 'an air conditioner on the relay', doors: [testDoor(1, 'ac', 0)], remote: 1 },
  { name: 'a car', doors: [testDoor(1, 'car', 10)] },
])('a hub with $name gives a new door relay $relay or button $remote', ({ doors, relay, remote }) => {
  const { endpoints } = testHub({ endpoints: doors })
  expect(pickNewDoorChannel(endpoints, 'relay')?.action).toBe(relay)
  expect(pickNewDoorChannel(endpoints, 'remote')?.action).toBe(remote)
  expect(doorChannelAvailability(endpoints)).toEqual({
    relay: relay !== undefined,
    remote: remote !== undefined,
  })
})

test('the doors to try are those that the server knows and a command opens, the wired one first', () => {
  const endpoints = [
    ...remotes(3),
    testDoor(7, 'car', 10),
    testDoor(8, 'sensor', 20),
    testDoor(9, 'entrance', 0),
  ]
  expect(readyDoors(testHub({ endpoints }).endpoints).map(({ endpointId }) => endpointId)).toEqual([9, 4])
  expect(readyDoors(testHub().endpoints)).toEqual([])
})
