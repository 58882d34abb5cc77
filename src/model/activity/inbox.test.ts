import { expect, test } from 'vitest'
import { tr } from '@/i18n/i18n'
import { door, gate, hub, person } from '../records/test-people'
import type { ActivityRow } from './activity'
import { buildInbox, type InboxInput, standingIds, unreadCount } from './inbox'

const now = Date.parse('2026-03-01T10:00:00Z')
const HOUR = 3_600_000
const ago = (hours: number) => new Date(now - hours * HOUR).toISOString()

const building = hub(1, [door(7, { label: 'Entrance' }), gate(8, { label: 'Garage' })])
const me = person('5', ['1'], { name: 'You', you: true })
const sara = person('6', ['1'], { name: 'Sara' })

const input = (change: Partial<InboxInput>): InboxInput => ({
  t: tr,
  activity: [],
  modules: [building],
  users: [me, sara],
  meId: '5',
  invites: [],
  houseIds: [1],
  lastReadAt: now - 2 * HOUR,
  dismissed: [],
  now,
  ...change,
})

const row = (change: Partial<ActivityRow>): ActivityRow => ({
  id: 'ev-1',
  userId: '6',
  action: 'unlocked',
  moduleId: '1',
  minsAgo: 60,
  at: ago(1),
  ...change,
})
const aboutMe = (change: Partial<ActivityRow>) =>
  row({ kind: 'admin', targetUserId: 5, houseId: 1, houseName: 'Yas Alley', ...change })

test.each<[string, Partial<ActivityRow>, string[]]>([
  ['access', { logKey: 'accessGranted' }, ['Sara gave you access to Entrance · Garage', '/(app)/(tabs)']],
  [
    'a place in a house',
    { logKey: 'houseMemberAdded', moduleId: '' },
    ['Sara added you to Yas Alley', '/(app)/(tabs)/people?house=1'],
  ],
  [
    'ownership',
    { logKey: 'accessChanged', transfer: true, roleTo: 'owner' },
    ['Sara made you the owner of Entrance · Garage', '/(app)/(tabs)'],
  ],
  ['ownership that went to another', { logKey: 'accessChanged', transfer: true, roleTo: 'user' }, []],
  [
    'the end of access with the hub',
    { logKey: 'accessRevoked', via: 'device_removed', moduleId: '9', deviceName: 'Yard' },
    ['Sara removed Yard', '/(app)/(tabs)'],
  ],
  [
    'the end of access in a house that I left',
    { logKey: 'accessRevoked', houseId: 2, moduleId: '9' },
    ['Sara removed your access to —', '/(app)/(tabs)'],
  ],
  ['access in a house that I left', { logKey: 'accessGranted', houseId: 2 }, []],
  ['my own leaving', { logKey: 'houseMemberRemoved', left: true }, []],
  ['what happened to others', { logKey: 'accessGranted', targetUserId: 6 }, []],
])('my events tell of %s', (_, change, expected) => {
  const items = buildInbox(input({ myEvents: [aboutMe(change)] }))
  expect(items.flatMap(({ title, href }) => [title, href])).toEqual(expected)
})

test.each<[string, Partial<ActivityRow>, string[]]>([
  ['an open by another', { endpointId: 8 }, ['Sara sent an open command to Garage']],
  ['an open by somebody unknown', { userId: 'unknown' }, ['Someone sent an open command to Entrance']],
  ['my own open', { userId: '5' }, []],
  ['an automatic open', { auto: true }, []],
  ['a door that closed', { action: 'locked' }, []],
  ['a door of another house', { moduleId: '2' }, []],
  ['a manual opening', { kind: 'admin', logKey: 'doorOpenedManual' }, []],
  [
    'an alarm that its schedule set',
    { kind: 'admin', logKey: 'settingsChanged', settingsKind: 'armedBySchedule' },
    [],
  ],
  [
    'a changed setting',
    { kind: 'admin', logKey: 'settingsChanged', settingsKind: 'renamedDoor', endpointId: 7 },
    ["Sara changed Entrance's settings"],
  ],
  [
    'my refused request',
    { kind: 'admin', logKey: 'unlockDenied', userId: '5', endpointId: 7 },
    ['Your request to open Entrance was denied'],
  ],
])('the activity of the house tells of %s', (_, change, expected) => {
  const items = buildInbox(input({ activity: [row(change)] }))
  expect(items.map(({ kind, title, body }) => (kind === 'door' ? body : title))).toEqual(expected)
})

test('one event makes one notice, though both feeds hold it', () => {
  const granted = aboutMe({ logKey: 'accessGranted' })
  expect(buildInbox(input({ myEvents: [granted], activity: [granted] })).map(item => item.id)).toEqual([
    'me:ev-1',
  ])
  // It says nothing about me, but the house may hear of it.
  const mine = aboutMe({ logKey: 'accessGranted', targetUserId: 6, targetName: 'Sara' })
  expect(buildInbox(input({ myEvents: [mine], activity: [mine] })).map(item => item.id)).toEqual(['act:ev-1'])
})

test('access that ends is announced a day ahead, and its end replaces the announcement', () => {
  const until = { accessUntil: { 1: ago(-10) } }
  const ending = buildInbox(
    input({
      users: [
        { ...me, ...until },
        { ...sara, ...until },
      ],
    }),
  )
  expect(ending.map(({ id, at, body }) => [id, at, body])).toEqual([
    ['exp:5:1', ago(14), 'You lose access to Entrance · Garage in less than a day'],
    ['exp:6:1', ago(14), 'Sara loses access to Entrance · Garage in less than a day'],
  ])

  const ended = { accessUntil: { 1: ago(1) }, expiredAccess: ['1'] }
  const over = buildInbox(
    input({
      users: [
        { ...me, ...ended },
        { ...sara, ...ended },
      ],
    }),
  )
  expect(over.map(({ id, at, body }) => [id, at, body])).toEqual([
    ['xpd:5:1', ago(1), 'You no longer have access to Entrance · Garage'],
    ['xpd:6:1', ago(1), 'Sara no longer has access to Entrance · Garage'],
  ])

  const stopped = { accessUntil: { 1: ago(-10) }, expiredAccess: ['1'] }
  expect(buildInbox(input({ users: [{ ...sara, ...stopped }] }))).toEqual([])
})

test('an open invitation to a hub of the house is told with its doors', () => {
  const invite = { id: 3, first_name: ' ', contact_phone: '0912', created_at: ago(3) }
  const target = { device_id: 1, device_name: 'Hub', can_control_door: false }
  const invites = [
    { ...invite, targets: [target, { device_id: 9, device_name: 'Yard' }] },
    { ...invite, id: 4, device_id: 1, expired: true },
    { ...invite, id: 5, device_id: 9 },
  ]
  expect(buildInbox(input({ invites })).map(item => item.body)).toEqual([
    '0912 has not accepted the invitation to Garage · Yard yet',
  ])
})

test('new firmware stays unread until its own notice is dismissed', () => {
  const firmware = { moduleId: '1', door: 'Entrance', version: 38 }
  const items = buildInbox(input({ firmware, lastReadAt: now - 1 }))
  expect(unreadCount(items)).toBe(1)
  expect(standingIds(items)).toEqual(['fw:1:38'])
  expect(buildInbox(input({ firmware, dismissed: ['fw:1:38'] }))).toEqual([])
  expect(buildInbox(input({ firmware: { ...firmware, version: 39 }, dismissed: ['fw:1:38'] }))).toHaveLength(
    1,
  )
})

test('the newest 40 notices stay, those of one time by id; at the time of reading they are read', () => {
  const activity = Array.from({ length: 45 }, (_, i) => row({ id: `ev-${i + 10}`, at: ago(i < 2 ? 1 : i) }))
  const items = buildInbox(input({ activity: activity.toReversed() }))
  expect(items).toHaveLength(40)
  expect(items.slice(0, 3).map(({ id, unread }) => [id, unread])).toEqual([
    ['act:ev-10', true],
    ['act:ev-11', true],
    ['act:ev-12', false],
  ])
})
