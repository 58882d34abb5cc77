import { expect, test } from 'vitest'
import { decideLevel3, framesFailed } from './glass-level'

const cap = { sdk: 34, lowRam: false, perfClass: 33, ramMb: 8000 }
const state = { powerSave: false, thermal: 1 }
const able = { enabled: true, cap, state, broken: false, frameFailed: false }

test.each([
  [{}, 'ok'],
  [{ enabled: false }, 'off'],
  [{ cap: null }, 'not-linked'],
  [{ cap: { ...cap, sdk: 32, lowRam: true } }, 'sdk'],
  [{ cap: { ...cap, lowRam: true } }, 'low-ram-device'],
  [{ cap: { ...cap, perfClass: 30, ramMb: 6000 } }, 'ok'],
  [{ cap: { ...cap, perfClass: 30, ramMb: 4000 } }, 'weak-device'],
  [{ state: { powerSave: true, thermal: 2 } }, 'battery-saver'],
  [{ state: { powerSave: false, thermal: 2 }, broken: true }, 'hot'],
  [{ broken: true, frameFailed: true }, 'broken'],
  [{ frameFailed: true }, 'frames'],
])('%o decides "%s"', (change, reason) => {
  expect(decideLevel3({ ...able, ...change })).toBe(reason)
})

test('one late frame in ten is fast enough', () => {
  expect([12, 13].map(janky => framesFailed({ frames: 120, janky }))).toEqual([false, true])
  expect(framesFailed({ frames: 0, janky: 0 })).toBe(false)
})
