import { AxiosError } from 'axios'
import { afterEach, expect, test, vi } from 'vitest'
import type { OtpAnswer } from '@/core/api/api-client'
import { type AuthState, currentSession, useAuthStore } from '@/core/session/auth-store'
import { signInApp } from '@/core/session/test-sign-in'
import { phone } from '../../../simulator/phone/device'
import { createServer } from '../../../simulator/server'
import { createWorld } from '../../../simulator/world'
import { codeFailure, passwordFailure, setFirstPassword, signIn } from './sign-in'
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
  signIn({ ...answer, ...extra }, currentSession())
  stop()
  expect(signedIn[0]).toMatchObject({ ...expected, user: answer.user, token: 'access' })
})

test('a late answer leaves whoever has signed in since as they are', () => {
  const before = currentSession()
  signIn({ ...answer, user: { id: 2 } }, before)
  signIn({ ...answer, is_new_user: true }, before)
  expect(useAuthStore.getState()).toMatchObject({ user: { id: 2 }, needsProfile: false })
})

test.each([
  ['lost', new AxiosError('lost', 'ERR_NETWORK'), 'login.error.network'],
  ['refused', { response: { status: 400 } }, 'signup.error.invalidCode'],
  ['answered by a maintenance page', new AxiosError('a page', 'ERR_BAD_RESPONSE'), 'login.error.server'],
  ['failed', { response: { status: 503 } }, 'login.error.server'],
])('a code that was %s', (_, failure, text) => {
  expect(codeFailure(failure)).toBe(text)
})

test('a first password is done also when its answer was lost', async () => {
  const server = createServer()
  phone.reset()
  phone.join(createWorld(server))
  await signInApp(server, '989120000003')
  server.disturb('POST /auth/password/change/', 'lose answer')
  await expect(setFirstPassword('open sesame')).rejects.toThrow()
  await expect(setFirstPassword('open sesame')).resolves.toMatchObject({ has_password: true })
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
