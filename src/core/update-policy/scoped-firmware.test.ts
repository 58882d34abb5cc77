import { expect, test } from 'vitest'
import { canUseScopedFirmware } from './scoped-firmware'

test.each([
  ['android', '35', true, true],
  ['android', '34', true, false],
  ['android', '35a', true, false],
  ['android', '35', false, false],
  ['ios', null, true, true],
  ['web', null, false, true],
])('%s build %s with account keys %s: %s', (platform, build, accountKeys, can) => {
  expect(canUseScopedFirmware(platform, build, accountKeys, platform === 'web')).toBe(can)
})
