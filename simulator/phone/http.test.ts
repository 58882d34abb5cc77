import axios, { AxiosError } from 'axios'
import { expect, test, vi } from 'vitest'
import { httpAdapter } from '@/platform'
import { createWorld } from '../world'
import { phone } from './device'

test('requests reach the server of the world, and a wait for one ends with its time limit', async () => {
  vi.useFakeTimers()
  const world = createWorld()
  phone.join(world)
  world.server = {
    fetch: async request =>
      request.url.endsWith('/slow') ? new Promise(() => {}) : Response.json({ got: await request.json() }),
  }
  const client = axios.create({ adapter: httpAdapter, baseURL: 'http://server.test', timeout: 5000 })

  expect((await client.post('/echo', { a: 1 })).data).toEqual({ got: { a: 1 } })

  const slow = expect(client.get('/slow')).rejects.toMatchObject({ code: AxiosError.ETIMEDOUT })
  await vi.advanceTimersByTimeAsync(5000)
  await slow

  phone.set({ online: false })
  await expect(client.post('/echo', {})).rejects.toMatchObject({ code: AxiosError.ERR_NETWORK })
})
