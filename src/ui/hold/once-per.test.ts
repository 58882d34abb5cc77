import { expect, test } from 'vitest'
import { oncePer } from './once-per'

test('a second hold right after the first counts for nothing, unless the clock was set back', () => {
  const mayFire = oncePer(500)
  const calls = [10_000, 10_499, 10_500, 4_000, 4_200, 4_500]
  expect(calls.map(mayFire)).toEqual([true, false, true, true, false, true])
})
