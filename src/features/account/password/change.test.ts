import { beforeEach, expect, test } from 'vitest'
import { authAPI } from '@/core/api/api-client'
import { useAuthStore } from '@/core/session/auth-store'
import { signInApp } from '@/core/session/test-sign-in'
import { newServer, type Server } from '../../../../simulator/test-world'
import { changePassword } from './change'

const ANNA = '989120000001'
const CHANGE = 'POST /auth/password/change/'
const MAYBE_DONE = 'may already be set'

let server: Server

beforeEach(async () => {
  useAuthStore.getState().logout()
  server = newServer()
  await signInApp(server, ANNA)
  await changePassword('first secret')
})

const held = () => server.records.accounts[0]?.password

test('the current password changes it, a wrong one doesn’t', async () => {
  expect(useAuthStore.getState().user?.has_password).toBe(true)
  const isWrong = 'Your current password is incorrect'
  await expect(changePassword('open sesame', { current_password: 'guess' })).rejects.toThrow(isWrong)
  await changePassword('open sesame', { current_password: 'first secret' })
  expect(held()).toBe('open sesame')
})

test('after a change without an answer a refusal proves nothing, until another change is done', async () => {
  const change = () => changePassword('open sesame', { current_password: 'first secret' })
  server.disturb(CHANGE, 'lose answer')
  await expect(change()).rejects.toThrow()
  await expect(change()).rejects.toThrow(MAYBE_DONE)
  await changePassword('open simsim', { current_password: 'open sesame' })
  await expect(change()).rejects.toThrow('incorrect')
})

test('after a reset without an answer a refusal of its token proves nothing, either', async () => {
  await authAPI.requestPasswordResetCode()
  const { reset_token } = (await authAPI.verifyPasswordResetCode({ code: server.codeFor(ANNA) })).data
  await expect(changePassword('open sesame', { reset_token: 'old' })).rejects.toThrow('reset code expired')
  server.disturb(CHANGE, 'lose answer')
  await expect(changePassword('open sesame', { reset_token })).rejects.toThrow()
  await expect(changePassword('open sesame', { reset_token })).rejects.toThrow(MAYBE_DONE)
  expect(held()).toBe('open sesame')
})
