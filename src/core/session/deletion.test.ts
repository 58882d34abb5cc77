import { beforeEach, expect, test, vi } from 'vitest'
import { newServer, type Server } from '../../../simulator/test-world'
import { appAPI, authAPI, consumeAccountDeleted, consumeSessionExpired } from '../api/api-client'
import { useAuthStore } from './auth-store'
import { signInApp } from './test-sign-in'

const ANNA = '989120000001'
const DELETION = 'POST /auth/me/delete/'

let server: Server

beforeEach(async () => {
  useAuthStore.getState().logout()
  server = newServer()
  await signInApp(server, ANNA)
})

/** What the sign-in page tells. */
const told = () => (consumeAccountDeleted() ? 'deleted' : consumeSessionExpired() ? 'expired' : 'nothing')
const ask = () => authAPI.me().catch(() => {})
const remove = () => authAPI.deleteAccount('').catch(() => {})

test('a deletion whose answer was lost is told once the sign-in turns out to be over', async () => {
  server.disturb(DELETION, 'lose answer')
  await remove()
  expect(server.records.accounts).toEqual([])
  await appAPI.getVersion()
  expect(told()).toBe('nothing')
  await remove()
  expect(server.seen(DELETION)).toHaveLength(1)
  expect(told()).toBe('deleted')
})

test('another request may find the account gone before the deletion is answered', async () => {
  const answer = server.hold(DELETION)
  const removal = remove()
  await vi.waitFor(() => expect(server.records.accounts).toEqual([]))
  await ask()
  expect(told()).toBe('deleted')
  answer()
  await removal
})

test.each<[string, () => void]>([
  ['never reached the server', () => server.disturb(DELETION, 'lose')],
  ['was refused', () => server.disturb(DELETION, { status: 400 })],
])('a deletion that %s is not taken for the end of a later sign-in', async (_, spoil) => {
  spoil()
  await remove()
  await ask()
  server.endSessions()
  await ask()
  expect(told()).toBe('expired')
})

test('whoever was signed out elsewhere hasn’t deleted anything', async () => {
  server.endSessions()
  await remove()
  expect(server.records.accounts).toHaveLength(1)
  expect(told()).toBe('expired')
})
