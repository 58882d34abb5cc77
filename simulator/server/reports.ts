import type { Hono } from 'hono'
import { openDevice } from './access.ts'
import { type Env, fieldError, notFound, readBody, readText } from './answers.ts'
import { logEvent } from './events.ts'
import type { Event, Records } from './records.ts'

const KEYPAD_FIRMWARE = 27

/** What phones tell of their dealings with a hub. */
export function reports(app: Hono<Env>, records: Records) {
  /** By the id that the phone gave them: a report that comes again is no second opening. */
  const openings = new Map<string, Event>()

  app.post('/devices/:device/ble_event/', async c => {
    const { device } = openDevice(records, c.var.account, c.req.param('device'))
    const body = await readBody(c)
    const id = readText(body, 'client_event_id', 64)
    const at = readText(body, 'at')
    if (openings.has(id)) return c.json({})
    logEvent(records, c.var.account, {
      event_type: 'door_unlock',
      event_data: { method: 'ble', target: body.target ?? 'door' },
      created_at: at,
      device: device.id,
      endpoint: typeof body.endpoint === 'number' ? body.endpoint : null,
    })
    openings.set(id, records.events.at(-1)!)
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
    openDevice(records, c.var.account, c.req.param('device'))
    if (typeof (await readBody(c)).open !== 'boolean') throw fieldError('open', 'Must be a valid boolean.')
    return c.json({})
  })

  app.post('/devices/:device/unlock-failed/', async c => {
    openDevice(records, c.var.account, c.req.param('device'))
    readText(await readBody(c), 'client_event_id', 64)
    return c.json({}, 201)
  })

  app.post('/devices/:device/cmd_cursor/', c => {
    const { device } = openDevice(records, c.var.account, c.req.param('device'))
    return c.json({ keypad: device.ble_fw_version >= KEYPAD_FIRMWARE })
  })
}
