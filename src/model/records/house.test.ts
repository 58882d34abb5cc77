import { expect, test } from 'vitest'
import { type HouseRole, modulesInHouse } from './house'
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
