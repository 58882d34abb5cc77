import { expect, test } from 'vitest'
import { otaUpdateAvailable, planOtaChunks } from './lock-protocol'

test('a firmware image waits for the hub at every 16th chunk and at the last', () => {
  const chunks = planOtaChunks(39 * 20 + 1, 23)
  expect(chunks).toHaveLength(40)
  expect(chunks.flatMap((chunk, i) => (chunk.withResponse ? [i + 1] : []))).toEqual([16, 32, 40])
  expect(chunks.at(-1)).toEqual({ offset: 780, length: 1, withResponse: true })
  expect(planOtaChunks(0, 23)).toEqual([])
})

test.each([
  [1, 5, false],
  [4, 5, true],
  [5, 5, false],
  [undefined, 5, false],
])('firmware %s is updated to %s: %s', (installed, latest, offered) => {
  expect(otaUpdateAvailable(installed, latest)).toBe(offered)
})
