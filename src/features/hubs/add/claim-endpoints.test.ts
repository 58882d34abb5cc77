import { expect, test } from 'vitest'
import { buildClaimEndpoints, NO_DOORS } from './claim-endpoints'

const config = { pulseMs: 500 }

test.each([
  { name: 'nothing', preset: {}, doors: [] },
  {
    name: 'the entrance of a house that has one',
    preset: { hasEntrance: true, remoteDoors: 3 },
    doors: [{ kind: 'entrance', label: 'Entrance 2', action: 0 }],
  },
  {
    name: 'three remote doors',
    preset: { hasRemote: true, remoteDoors: 3 },
    doors: [
      { kind: 'parking', label: 'Parking', action: 1, config },
      { kind: 'parking', label: 'Parking 3', action: 2, config },
      { kind: 'parking', label: 'Parking 4', action: 3, config },
    ],
  },
])('$name ticked', ({ preset, doors }) => {
  expect(buildClaimEndpoints({ ...NO_DOORS, ...preset }, ['در ورودی', 'Parking 2'])).toStrictEqual(doors)
})
