import { expect, test } from 'vitest'
import { hasHold } from './door-channel'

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
