import { afterEach, expect, test, vi } from 'vitest'
import type { OtpAnswer } from '@/core/api/api-client'
import { type AuthState, currentSession, useAuthStore } from '@/core/session/auth-store'
import { useSettings } from '@/settings/settings-store'
import { phone } from '../../../simulator/phone/device'
import { passwordFailure, signIn } from './sign-in'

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

test('whoever signs in finds no notices that came for somebody else', async () => {
  vi.useRealTimers()
  phone.notices.arrive({ title: 'Door alarm', body: 'Entrance opened.' })
  signIn(answer, currentSession())
  await vi.waitFor(() => expect(phone.notices.listed).toEqual([]))
})

test.each([
  ['secret', true],
  ['none', false],
] as const)(
  'the app lock of a phone with the screen lock "%s" stays on at a sign-in: %s',
  async (enrolled, stays) => {
    vi.useRealTimers()
    phone.set({ enrolled })
    useSettings.getState().setAppLock(true)
    signIn(answer, currentSession())
    await new Promise(setImmediate)
    expect(useSettings.getState().appLock).toBe(stays)
  },
)

test.each([
  [400, 'login.error.credentials'],
  [429, 'common.error.generic'],
  [502, 'login.error.server'],
  // A page in place of an answer, as in a hotel.
  [undefined, 'login.error.server'],
])('a password that was answered with %s', (status, text) => {
  expect(passwordFailure({ response: { status } })).toBe(text)
})
