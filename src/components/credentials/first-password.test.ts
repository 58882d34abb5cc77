import { afterEach, expect, test } from 'vitest'
import { useAuthStore } from '@/core/session/auth-store'
import { signInApp } from '@/core/session/test-sign-in'
import { newServer } from '../../../simulator/test-world'
import { setFirstPassword } from './first-password'

afterEach(() => useAuthStore.getState().logout())

test('a first password is done also when its answer was lost', async () => {
  const server = newServer()
  await signInApp(server, '989120000003')
  server.disturb('POST /auth/password/change/', 'lose answer')
  await expect(setFirstPassword('open sesame')).rejects.toThrow()
  await expect(setFirstPassword('open simsim')).rejects.toThrow('Forgot your password?')
  await expect(setFirstPassword('open sesame')).resolves.toMatchObject({ has_password: true })
})
