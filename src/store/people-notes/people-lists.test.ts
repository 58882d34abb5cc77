import { expect, test } from 'vitest'

test('a person is in one list at most, and an unknown list changes nothing', async () => {
  const { usePeopleLists } = await import('./people-lists')
  const lists = usePeopleLists.getState
  const family = lists().createList('Family')
  const floor = lists().createList('Floor 3')
  const members = () => lists().lists.map(({ memberIds }) => memberIds)

  lists().addMember(family, '2')
  lists().addMember(family, '3')
  lists().addMember(floor, '2')
  lists().addMember(floor, '2')
  expect(members()).toEqual([['3'], ['2']])

  const before = lists().lists
  lists().addMember('gone', '2')
  lists().renameList('gone', 'New name')
  expect(lists().lists).toBe(before)

  lists().setDoors(floor, ['12'])
  lists().removeMember(floor, '2')
  lists().deleteList(family)
  expect(lists().lists).toEqual([
    { id: floor, name: 'Floor 3', memberIds: [], doorIds: ['12'], expiresAt: null },
  ])
})
