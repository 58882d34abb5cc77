import { afterEach, expect, test, vi } from 'vitest'
import type { OtpAnswer } from '@/core/api/api-client'
import { type AuthState, useAuthStore } from '@/core/session/auth-store'
import { codeFailure, passwordFailure, signInByCode } from './sign-in'
import { codeInMessage } from './sms-code'

afterEach(() => useAuthStore.getState().logout())

const answer: OtpAnswer = { user: { id: 1 }, token: 'access', refresh: 'refresh' }
const plain = { needsProfile: false, needsPasswordPrompt: false, pendingResetToken: null }

test.each<[string, Partial<OtpAnswer>, Partial<AuthState>]>([
  ['somebody known', {}, plain],
  ['a new number', { is_new_user: true }, { needsProfile: true, needsPasswordPrompt: true }],
  [
    'a password reset',
    { reset_token: 'once', reset_expires_in: 600 },
    { ...plain, pendingResetToken: 'once', pendingResetExpiresAt: 601_000 },
  ],
])('%s is signed in with all that is still to be asked', (_, extra, expected) => {
  vi.useFakeTimers({ now: 1000 })
  const signedIn: AuthState[] = []
  const stop = useAuthStore.subscribe(state => {
    if (state.isAuthenticated) signedIn.push(state)
  })
  signInByCode({ ...answer, ...extra })
  stop()
  expect(signedIn[0]).toMatchObject({ ...expected, user: answer.user, token: 'access' })
})

test.each([
  [undefined, 'login.error.network'],
  [400, 'signup.error.invalidCode'],
  [503, 'login.error.server'],
])('a code that was answered with %s', (status, text) => {
  expect(codeFailure({ response: status && { status } })).toBe(text)
})

test.each([
  [400, 'login.error.credentials'],
  [429, 'common.error.generic'],
  [502, 'login.error.server'],
])('a password that was answered with %s', (status, text) => {
  expect(passwordFailure({ response: { status } })).toBe(text)
})

test.each([
  ['Zemi: your code is 12345', '12345'],
  ['کد ورود شما: ۵۴۳۲۱', '54321'],
  ['Order 1234567 is on its way', '12345'],
  ['Call 1234 or 5678', undefined],
])('the code in "%s"', (message, code) => {
  expect(codeInMessage(message)).toBe(code)
})
