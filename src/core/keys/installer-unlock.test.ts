import { AxiosError } from 'axios'
import { expect, test } from 'vitest'
import {
  classifyUnlockError,
  installerUnlock,
  isTokenRefusal,
  normalizePin,
  unlockFresh,
  unlockFromResponse,
} from './installer-unlock'

const refused = (status: number, data: object) => ({ response: { status, data } })

test('a PIN is read from any keyboard', () => {
  expect(normalizePin(' ۲۴-۶۸ ١٠')).toBe('246810')
  expect(normalizePin('12345678')).toBe('123456')
})

test.each([
  { expires_in: 10_800, life: 7200 },
  { expires_in: 600, life: 600 },
  { expires_in: 0, life: 7200 },
  { expires_in: undefined, life: 7200 },
])('a token for $expires_in s lives $life s', ({ expires_in, life }) => {
  expect(unlockFromResponse({ token: 't', expires_in }, 7, 1000)?.expiresAt).toBe(1000 + life * 1000)
})

test('a token counts for its own account, until half a minute before its end', () => {
  const token = unlockFromResponse({ token: 't' }, 7, 0)!
  const fresh = (accountId: number, secondsLeft: number) =>
    unlockFresh(token, accountId, token.expiresAt - secondsLeft * 1000)
  expect([fresh(7, 31), fresh(7, 29), fresh(9, 31)]).toEqual([true, false, false])
  expect(unlockFromResponse({ token: '' }, 7, 0)).toBeNull()
})

test.each([
  [new AxiosError('Network Error', 'ERR_NETWORK'), { kind: 'offline' }],
  [refused(429, { retry_after: 30 }), { kind: 'locked', minutes: 1 }],
  [refused(429, { retry_after: 61 }), { kind: 'locked', minutes: 2 }],
  [refused(429, {}), { kind: 'locked', minutes: 15 }],
  [refused(403, { error: 'wrong_pin', attempts_left: 3 }), { kind: 'wrong', attemptsLeft: 3 }],
  [refused(403, { error: 'wrong_pin' }), { kind: 'wrong', attemptsLeft: 0 }],
  [refused(403, { error: 'installer_token_invalid' }), { kind: 'other' }],
])('%j is told as %j', (error, kind) => {
  expect(classifyUnlockError(error)).toEqual(kind)
})

test('only a refused token asks for the PIN again', () => {
  expect(isTokenRefusal(refused(403, { error: 'installer_token_invalid' }))).toBe(true)
  expect(isTokenRefusal(refused(403, { error: 'wrong_pin' }))).toBe(false)
  expect(isTokenRefusal(refused(401, { error: 'installer_token_invalid' }))).toBe(false)
})

test('another account’s token is thrown away', async () => {
  const token = unlockFromResponse({ token: 't' }, 9, Date.now())!
  await installerUnlock.save(token)
  expect(await installerUnlock.load(9)).toEqual(token)
  expect(await installerUnlock.load(7)).toBeNull()
  expect(await installerUnlock.load(9)).toBeNull()
})
