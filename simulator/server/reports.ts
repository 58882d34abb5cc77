import { worldTime, worldTimeIso } from '../clock.ts'
import { grantOf, openDevice } from './access.ts'
import type { Account } from './accounts.ts'
import { type Body, fieldError, notFound, readBody, readText } from './answers.ts'
import type { Device } from './devices.ts'
import { noteDoor } from './doors.ts'
import { type Event, logEvent } from './events.ts'
import type { Server } from './index.ts'
import { logOpening } from './openings.ts'
import type { App } from './subject.ts'

const KEYPAD_FIRMWARE = 27

export const records = () => ({
  /** Openings and failures by the id that the phone gave them: what comes again is kept once. */
  reported: new Map<string, Event>(),
  /** What phones told of door sensors whose hub has no network, oldest first. */
  sensorReports: [] as ({ device: number } & Body)[],
})

/** What phones tell of their dealings with a hub. */
export function requests(app: App, server: Server) {
  const { reported } = server.records

  app.post('/devices/:device/ble_event/', async c => {
    const device = onceOpenDevice(server, c.var.account, c.req.param('device'))
    const body = await readBody(c)
    const id = optional(body, 'client_event_id')
    if (id && reported.has(id)) return c.json({})
    const action = typeof body.action === 'number' ? body.action : undefined
    const event = logOpening(server, c.var.account, device, {
      method: 'ble',
      action,
      target: body.target,
      ...whenAndWhere(device, body),
    })
    // Locking a car is told by the same request.
    if (body.lock) event.event_type = 'door_lock'
    if (id) reported.set(id, event)
    return c.json({}, 201)
  })

  app.post('/devices/:device/ble_event/confirm/', async c => {
    const { door_confirmed, ms, ...body } = await readBody(c)
    const opening = reported.get(readText(body, 'client_event_id', 64))
    if (!opening) throw notFound()
    Object.assign(opening.event_data, { door_confirmed, ms })
    return c.json({})
  })

  app.post('/devices/:device/unlock-failed/', async c => {
    const { device } = openDevice(server, c.var.account, c.req.param('device'))
    const body = await readBody(c)
    const id = readText(body, 'client_event_id', 64)
    if (reported.has(id)) return c.json({})
    const { client_event_id, at, endpoint, ...event_data } = body
    const event = { event_type: 'unlock_failed', event_data, ...whenAndWhere(device, body) }
    reported.set(id, logEvent(server, c.var.account, event))
    return c.json({}, 201)
  })

  /** 201 when the report is news; a hub that speaks for itself needs no phone. */
  app.post('/devices/:device/door-report/', async c => {
    const { device } = openDevice(server, c.var.account, c.req.param('device'))
    const { open, read_age_ms } = await readBody(c)
    if (typeof open !== 'boolean') throw fieldError('open', 'Must be a valid boolean.')
    const at = worldTime() - (typeof read_age_ms === 'number' ? read_age_ms : 0)
    const known = server.records.doors.get(device.id)
    if (server.hubs.get(device.device_id)?.isOnline || (known?.seenAt ?? 0) > at) return c.json({})
    noteDoor(server, device, { open, source: 'phone', at })
    return c.json({}, 201)
  })

  app.post('/devices/:device/sensor-report/', async c => {
    const { device } = openDevice(server, c.var.account, c.req.param('device'))
    server.records.sensorReports.push({ device: device.id, ...(await readBody(c)) })
    return c.json({}, 201)
  })

  app.post('/devices/:device/cmd_cursor/', c => {
    const { device } = openDevice(server, c.var.account, c.req.param('device'))
    return c.json({ keypad: device.ble_fw_version >= KEYPAD_FIRMWARE })
  })
}

/** The hub in a path, also for somebody whose access has ended: their phone may tell only now what it opened before. */
function onceOpenDevice({ records }: Server, account: Account, id: string) {
  const device = records.devices.find(device => String(device.id) === id)
  const wasTaken = ({ event_type, event_data, device: of }: Event) =>
    event_type === 'access_revoked' && event_data.target_user_id === account.id && of === device?.id
  if (!device || !(grantOf(device, account) || records.events.some(wasTaken))) throw notFound()
  return device
}

const optional = (body: Body, field: string) => (field in body ? readText(body, field, 64) : undefined)

const whenAndWhere = (device: Device, body: Body) => ({
  created_at: optional(body, 'at') ?? worldTimeIso(),
  device: device.id,
  endpoint: typeof body.endpoint === 'number' ? body.endpoint : null,
})
