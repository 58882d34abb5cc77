import { expect, test } from 'vitest'
import { type HouseRole, modulesInHouse, withHouse } from './house'
import { house, hub } from './test-people'

test.each<{ roles: HouseRole[]; shownIn: number | undefined }>([
  { roles: ['owner', 'member', 'owner', 'guest'], shownIn: 3 },
  { roles: ['member', 'guest'], shownIn: 2 },
  { roles: [], shownIn: undefined },
])('with the roles $roles, a hub without a house is shown in house $shownIn', ({ roles, shownIn }) => {
  const houses = roles.map((my_role, i) => house({ id: i + 1, my_role }))
  const hubs = [hub(1, [], { houseId: 1 }), hub(2, [], { houseId: undefined })]
  expect(modulesInHouse(hubs, shownIn, houses).map(({ id }) => id)).toEqual(['2'])
  expect(modulesInHouse(hubs, 1, houses).map(({ id }) => id)).toEqual(['1'])
})

test.each([
  { houses: ['Villa'], houseId: 1, name: 'Entrance' },
  { houses: ['Villa', 'Flat'], houseId: 1, name: 'Entrance · Villa' },
  { houses: ['Villa', 'Flat'], houseId: undefined, name: 'Entrance · Flat' },
  { houses: ['Villa', 'Flat'], houseId: 9, name: 'Entrance' },
])('beside the houses $houses the entrance of house $houseId is called "$name"', c => {
  const houses = c.houses.map((name, i) => house({ id: i + 1, name }))
  expect(withHouse('Entrance', c.houseId, houses)).toBe(c.name)
})
