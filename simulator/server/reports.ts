import { openDevice } from './access.ts'
import { fieldError, notFound, readBody, readText } from './answers.ts'
import { type Event, logEvent } from './events.ts'
import type { Server } from './index.ts'
import type { App } from './subject.ts'

const KEYPAD_FIRMWARE = 27

export const records = () => ({
  /** By the id that the phone gave them: a report that comes again is no second opening. */
  openings: new Map<string, Event>(),
})

/** What phones tell of their dealings with a hub. */
export function requests(app: App, server: Server) {
  const { openings } = server.records

  app.post('/devices/:device/ble_event/', async c => {
    const { device } = openDevice(server, c.var.account, c.req.param('device'))
    const body = await readBody(c)
    const id = readText(body, 'client_event_id', 64)
    const at = readText(body, 'at')
    if (openings.has(id)) return c.json({})
    const event = logEvent(server, c.var.account, {
      event_type: 'door_unlock',
      event_data: { method: 'ble', target: body.target ?? 'door' },
      created_at: at,
      device: device.id,
      endpoint: typeof body.endpoint === 'number' ? body.endpoint : null,
    })
    openings.set(id, event)
    return c.json({}, 201)
  })

  app.post('/devices/:device/ble_event/confirm/', async c => {
    const body = await readBody(c)
    const opening = openings.get(readText(body, 'client_event_id', 64))
    if (!opening) throw notFound()
    opening.event_data.door_confirmed = body.door_confirmed
    return c.json({})
  })

  app.post('/devices/:device/door-report/', async c => {
    openDevice(server, c.var.account, c.req.param('device'))
    if (typeof (await readBody(c)).open !== 'boolean') throw fieldError('open', 'Must be a valid boolean.')
    return c.json({})
  })

  app.post('/devices/:device/unlock-failed/', async c => {
    openDevice(server, c.var.account, c.req.param('device'))
    readText(await readBody(c), 'client_event_id', 64)
    return c.json({}, 201)
  })

  app.post('/devices/:device/cmd_cursor/', c => {
    const { device } = openDevice(server, c.var.account, c.req.param('device'))
    return c.json({ keypad: device.ble_fw_version >= KEYPAD_FIRMWARE })
  })
}
