/*
 * Checks which rows a house or a door shows, and how rows are laid out under the titles of their
 * days. Results are compared as lists of ids, so their order counts too.
 */
import { expect, test } from 'vitest'
import type { ActivityRow } from '@/model/activity/activity'
import { hubKey } from '@/model/records/module'
import { door, gate, hub } from '@/model/records/test-people'
import { rowsOfDoor, rowsOfHouse, withTitles } from './shown-rows'

const row = (id: string, rest: Partial<ActivityRow>): ActivityRow => ({
  id,
  userId: '2',
  action: 'unlocked',
  moduleId: '4',
  minsAgo: 0,
  ...rest,
})
const entrance = hub(4, [door(1)], { canonicalId: 'AA' })
const villa = hub(5, [gate(2)], { canonicalId: 'BB', houseId: 2 })
const modules = [entrance, villa]
/**
 * The two member rows name no hub and reach their house by `houseId` alone; the others name a hub
 * and no house.
 */
const rows = [
  row('opened', { endpointId: 1 }),
  row('closed', { endpointId: 1, action: 'locked' }),
  row('villa', { moduleId: '5', endpointId: 2, action: 'locked' }),
  row('member', { moduleId: '', houseId: 1, kind: 'admin', logKey: 'houseMemberAdded' }),
  row('villa member', { moduleId: '', houseId: 2, kind: 'admin', logKey: 'houseMemberAdded' }),
]
const ids = (list: { id: string }[]) => list.map(({ id }) => id)

test('a house shows what happened in it and at its hubs, and closings where a sensor sees them', () => {
  const feed = { rows, modules, withSensor: [] }
  expect(ids(rowsOfHouse(feed, 1, [entrance]))).toEqual(['opened', 'member'])
  // The closing at the villa's gate shows without a sensor, unlike the one at the entrance.
  expect(ids(rowsOfHouse(feed, 2, [villa]))).toEqual(['villa', 'villa member'])
  // Nothing but the sensor differs from the feed above, so it accounts for 'closed' appearing.
  const watched = { ...feed, withSensor: [hubKey(entrance)] }
  expect(ids(rowsOfHouse(watched, 1, [entrance]))).toEqual(['opened', 'closed', 'member'])
  expect(ids(rowsOfDoor(watched, '4:1'))).toEqual(['opened', 'closed'])
})

test('rows stand under the day that they belong to, and know where their card begins and ends', () => {
  // The day is judged by id here, which keeps the clock out of the test.
  const items = withTitles(rows.slice(0, 3), ({ id }) => id === 'opened')
  expect(ids(items)).toEqual(['activity.today', 'opened', 'activity.earlier', 'closed', 'villa'])
  expect(items.at(-2)).toMatchObject({ isFirst: true, isLast: false })
  // Without rows there are no titles either.
  expect(withTitles([], () => true)).toEqual([])
})
