import { once } from 'node:events'
import type { AddressInfo } from 'node:net'
import { afterAll, beforeAll, expect, test, vi } from 'vitest'
import { WebSocketServer } from 'ws'
import { ble } from '@/platform'
import { GATT } from './hub/gatt'
import { phone } from './phone/device'
import { serveSocket, worldAt } from './socket-link'
import { createWorld } from './world'

const world = createWorld()
const hub = world.addHub()
const sockets = new WebSocketServer({ port: 0, host: '127.0.0.1' })
sockets.on('connection', socket => serveSocket(socket, world))

beforeAll(async () => {
  if (!sockets.address()) await once(sockets, 'listening')
  phone.join(worldAt(`ws://127.0.0.1:${(sockets.address() as AddressInfo).port}`))
})
afterAll(() => {
  phone.leave()
  sockets.close()
})

test('over a socket a phone scans, reads, hears its hub, and finds it again when the world was away', async () => {
  const found = await new Promise<string>(resolve =>
    ble.startScan({ allowDuplicates: true }, (_, device) => device && resolve(device.id)),
  )
  const device = await ble.connect(found, { timeoutMs: 10_000 })
  await device.discover()
  expect(await device.read(GATT.service, GATT.info)).toMatch(/^fHYw/) // |v0
  const heard = vi.fn()
  device.monitor(GATT.service, GATT.door, heard)
  const isHeard = () => {
    hub.setDoor({ paired: true, open: true })
    expect(heard).toHaveBeenCalledWith(null, expect.stringMatching(/^AQ/)) // 1: open
  }
  await vi.waitFor(isHeard, 10_000)
  await expect(device.read(GATT.service, 'no-such')).rejects.toMatchObject({ errorCode: 404 })

  const lost = new Promise<void>(resolve => device.onDisconnected(resolve))
  for (const socket of sockets.clients) socket.terminate()
  await lost
  expect((await ble.connect(found, { timeoutMs: 10_000 })).id).toBe(hub.address)

  const sms = new Promise(resolve => phone.smsReceived.subscribe(resolve))
  world.tellPhones({ type: 'sms', text: 'Your code: 12345' })
  expect(await sms).toBe('Your code: 12345')
})
