import { openDevice, ownDevice, owns } from './access.ts'
import { forbidden, Refusal, readBody, readText } from './answers.ts'
import { deviceRecord } from './device-record.ts'
import type { Device } from './devices.ts'
import { logEvent } from './events.ts'
import { take } from './grants.ts'
import type { Server } from './index.ts'
import { forgetKeypad, keypadsOf } from './keypad-records.ts'
import { resetLists } from './lists.ts'
import { moveHub, readHouse } from './memberships.ts'
import type { App } from './subject.ts'

/** A hub gets another name or place, or is given up. */
export function requests(app: App, server: Server) {
  app.get('/devices/:device/status/', c => {
    const { device } = openDevice(server, c.var.account, c.req.param('device'))
    const { last_heartbeat } = deviceRecord(server, c.var.account, device)
    return c.json({ last_heartbeat })
  })

  app.patch('/devices/:device/', async c => {
    const { account } = c.var
    const device = ownDevice(server, account, c.req.param('device'))
    const body = await readBody(c)
    const before = device.name
    if ('name' in body) device.name = readName(device, readText(body, 'name', 120).trim())
    if ('room' in body) device.room = readText(body, 'room', 120).trim()
    if ('house' in body) moveHub(server, account, device, readHouse(server, account, body))
    if (typeof body.config_data === 'object' && body.config_data)
      device.config_data = body.config_data as Device['config_data']
    logEvent(server, account, {
      event_type: 'settings_changed',
      event_data: { changed: device.name === before ? {} : { name: [before, device.name] } },
      device: device.id,
    })
    return c.json(deviceRecord(server, account, device))
  })

  /** The answer holds what makes the hub forget everybody, for a phone to bring it. */
  app.delete('/devices/:device/', c => {
    const { account } = c.var
    const device = ownDevice(server, account, c.req.param('device'))
    if (!owns(device, account)) throw forbidden()
    for (const person of server.records.accounts)
      if (person !== account && device.grants.some(grant => grant.account === person.id))
        take(server, account, device, person, 'device_removed')
    for (const keypad of keypadsOf(server, device)) forgetKeypad(server, keypad)
    server.records.devices.splice(server.records.devices.indexOf(device), 1)
    logEvent(server, account, { event_type: 'device_removed', event_data: { device_name: device.name } })
    return c.json(resetLists(server, device))
  })

  function readName(device: Device, name: string) {
    if (!name) throw new Refusal(400, { error: 'name_required' })
    const isTaken = (other: Device) =>
      other !== device && other.house === device.house && other.name.toLowerCase() === name.toLowerCase()
    if (server.records.devices.some(isTaken)) throw new Refusal(400, { error: 'duplicate_device_name' })
    return name
  }
}
