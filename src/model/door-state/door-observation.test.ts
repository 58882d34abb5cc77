import { expect, test } from 'vitest'
import type { DoorStateRecord } from '../records/device-record'
import { testDoor, testHub } from '../records/test-hub'
import {
  currentPosition,
  type DoorObservation,
  doorObservation,
  type ServerDoor,
  toServerDoor,
} from './door-observation'

const NOW = 1_000_000_000
const ago = (seconds: number) => NOW - seconds * 1000

const reading: DoorObservation = {
  open: false,
  paired: true,
  live: true,
  observedAt: ago(10),
  changedAt: ago(500),
}
const fromHub: ServerDoor = {
  open: true,
  source: 'lock',
  lockOnline: true,
  heartbeatAt: ago(1),
  changedAt: ago(300),
  armed: false,
  linkLost: false,
}
const fromPhone: ServerDoor = { ...fromHub, source: 'phone', heartbeatAt: undefined, seenAt: ago(5) }

test.each<{
  name: string
  reading?: DoorObservation
  server?: ServerDoor
  shown: DoorObservation | undefined
}>([
  { name: 'the phone alone', reading, shown: reading },
  {
    name: 'a hub that is hardly newer',
    reading,
    server: { ...fromHub, heartbeatAt: ago(8.5) },
    shown: reading,
  },
  {
    name: 'a hub that is newer',
    reading,
    server: { ...fromHub, heartbeatAt: ago(7.5) },
    shown: {
      open: true,
      paired: true,
      live: true,
      pending: false,
      observedAt: ago(7.5),
      changedAt: ago(300),
    },
  },
  {
    name: 'a reading that says nothing of the sensor',
    reading: { open: false, live: true, observedAt: ago(10), changedAt: ago(500) },
    server: fromPhone,
    shown: reading,
  },
  { name: 'a newer hub that has no reading', reading, server: { ...fromHub, open: null }, shown: reading },
  {
    name: 'a hub that agrees and knows since when',
    reading,
    server: { ...fromHub, open: false, heartbeatAt: ago(9) },
    shown: { ...reading, changedAt: ago(300) },
  },
  {
    name: 'a hub that has told the phone of its door alone',
    reading: { ...reading, paired: undefined },
    server: fromPhone,
    shown: reading,
  },
  { name: 'another phone that is newer', reading, server: fromPhone, shown: reading },
  {
    name: 'another phone, without an own reading',
    server: fromPhone,
    shown: {
      open: true,
      paired: true,
      live: false,
      pending: false,
      changedAt: ago(300),
      observedAt: ago(5),
      lastKnown: 'phone',
      reportAt: ago(5),
    },
  },
  {
    name: 'a hub that told of a move between two heartbeats',
    reading: { ...reading, live: false },
    server: { ...fromHub, heartbeatAt: ago(20), seenAt: ago(2) },
    shown: {
      open: true,
      paired: true,
      live: true,
      pending: false,
      observedAt: ago(20),
      changedAt: ago(300),
    },
  },
  {
    name: 'a hub that went offline, against an older reading',
    reading: { ...reading, live: false, observedAt: ago(200) },
    server: { ...fromHub, heartbeatAt: ago(90) },
    shown: {
      open: true,
      paired: true,
      live: false,
      pending: false,
      changedAt: ago(300),
      observedAt: ago(90),
      lastKnown: 'lockOffline',
      reportAt: ago(90),
    },
  },
  {
    name: 'a hub that was heard before the clock was set back',
    server: { ...fromHub, heartbeatAt: ago(-3600) },
    shown: {
      open: true,
      paired: true,
      live: false,
      pending: false,
      changedAt: ago(300),
      observedAt: ago(-3600),
      lastKnown: 'lockOffline',
      reportAt: ago(-3600),
    },
  },
  {
    name: 'a link that has ended, which saw the door move after the hub told the server',
    reading: { ...reading, live: false },
    server: { ...fromHub, heartbeatAt: ago(20) },
    shown: { ...reading, live: false },
  },
  {
    name: 'a link that has ended, to an offline hub that knows since when',
    reading: { ...reading, live: false, changedAt: undefined },
    server: { ...fromHub, open: false, lockOnline: false, heartbeatAt: ago(20) },
    shown: { ...reading, live: false, changedAt: ago(300) },
  },
  {
    name: 'a hub that went offline before the last reading',
    reading: { ...reading, live: false },
    server: { ...fromHub, lockOnline: false, heartbeatAt: ago(20) },
    shown: { ...reading, live: false },
  },
])('the door shown from $name', ({ reading, server, shown }) => {
  expect(doorObservation(reading, server, false, NOW)).toEqual(shown)
})

test.each<{ when: string; seen: DoorObservation; position: string }>([
  { when: 'the hub tells it', seen: reading, position: 'closed' },
  {
    when: 'the link has just ended',
    seen: { ...reading, live: false, observedAt: ago(60) },
    position: 'closed',
  },
  {
    when: 'the link ended long ago',
    seen: { ...reading, live: false, observedAt: ago(66) },
    position: 'unknown',
  },
  { when: 'only a phone has told it', seen: { ...reading, lastKnown: 'phone' }, position: 'unknown' },
])('a door that was seen closed is $position now when $when', ({ seen, position }) => {
  const [endpoint] = testHub({ endpoints: [testDoor(1, 'entrance', 0)] }).endpoints
  expect(currentPosition(endpoint!, seen, NOW)).toBe(position)
})

test('a poll without news gives the same record, though its ages jitter', () => {
  const state: DoorStateRecord = {
    state: 'open',
    source: 'lock',
    heartbeat_age_s: 3,
    changed_age_s: 60,
    arm_hours: null,
  }
  const first = toServerDoor(state, NOW)
  expect(first).toMatchObject({ open: true, heartbeatAt: ago(3), arm: { arm_hours: [], armed: false } })
  expect(toServerDoor(state, NOW + 900, first)).toBe(first)
  expect(toServerDoor(state, NOW + 5000, first)).toMatchObject({
    heartbeatAt: NOW + 2000,
    changedAt: NOW - 55_000,
  })
  // A door that moved a moment ago: the same small step is news.
  expect(toServerDoor({ ...state, state: 'closed', changed_age_s: 59 }, NOW, first)).toMatchObject({
    open: false,
    changedAt: ago(59),
  })
  expect(toServerDoor({ armed: true }, NOW)).toMatchObject({ open: null, armed: true })
  expect(toServerDoor({ armed: true }, NOW)).not.toHaveProperty('arm')
})
