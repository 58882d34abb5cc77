import { afterEach, expect, test } from 'vitest'
import { useAuthStore } from '@/core/session/auth-store'
import { signInApp } from '@/core/session/test-sign-in'
import { phone } from '../../../simulator/phone/device'
import { createServer } from '../../../simulator/server'
import { createWorld } from '../../../simulator/world'
import { setFirstPassword } from './first-password'

afterEach(() => useAuthStore.getState().logout())

test('a first password is done also when its answer was lost', async () => {
  const server = createServer()
  phone.reset()
  phone.join(createWorld(server))
  await signInApp(server, '989120000003')
  server.disturb('POST /auth/password/change/', 'lose answer')
  await expect(setFirstPassword('open sesame')).rejects.toThrow()
  await expect(setFirstPassword('open simsim')).rejects.toThrow('Forgot your password?')
  await expect(setFirstPassword('open sesame')).resolves.toMatchObject({ has_password: true })
})
