import { expect, test } from 'vitest'
import { requiresNativeAppUpdate } from './native-update'
import { isNewer, isNewerOn } from './version-compare'

const pair = (text: string) => {
  const [version = '', build = ''] = text.split('+')
  return { version, build }
}

test.each([
  ['1.10+1', '1.9+1', true],
  ['1.2+12', '1.2.0+9', true],
  ['1.2+9', '1.2.0+12', false],
  ['2rc.0+', '1+5', true],
  ['+1', '0+0', true],
])('%s is newer than %s: %s', (a, b, newer) => {
  expect(isNewer(pair(a), pair(b))).toBe(newer)
})

test('builds do not count on ios', () => {
  expect(isNewerOn('ios', pair('2.0+5'), pair('2.0+3'))).toBe(false)
})

const min = pair('1.5+50')
test.each([
  ['an Android build that is too old', 'android', '34', undefined, true],
  ['the oldest supported one', 'android', '35', undefined, false],
  ['a build that is no number', 'android', '40a', undefined, true],
  ['a build below the minimum', 'android', '49', { min }, true],
  ['the minimum itself', 'android', '50', { min }, false],
  ['a minimum that the store has not got yet', 'android', '49', { min, latest: pair('1.5+49') }, false],
  ['a policy without a minimum', 'android', '49', { latest: min }, false],
  ['an ios app without a link', 'ios', '1', { min: pair('2+1') }, false],
  ['an ios app with a link', 'ios', '1', { min: pair('2+1'), ios_url: 'https://store.test' }, true],
  ['a web page', 'web', null, { min: pair('2+1') }, false],
])('whether the app must be updated: %s', (_, platform, build, policy, forced) => {
  expect(requiresNativeAppUpdate(platform, build, policy, '1.5')).toBe(forced)
})
