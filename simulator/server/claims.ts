import { owns } from './access.ts'
import { type Body, fieldError, notFound, Refusal, readBody, readText } from './answers.ts'
import { deviceRecord } from './device-record.ts'
import { type Endpoint, newDevice, newEndpoint, ownerGrant } from './devices.ts'
import { logEvent } from './events.ts'
import type { Server } from './index.ts'
import { readHouse } from './memberships.ts'
import { nextId } from './records.ts'
import type { App } from './subject.ts'

/** Phones name a hub in capitals, hubs themselves don't. */
const readHubId = (id: unknown) => {
  if (typeof id !== 'string' || !/^[0-9a-f]{8}$/i.test(id)) throw fieldError('device_id', 'Not valid.')
  return id.toLowerCase()
}

/** A hub that nobody has yet becomes one of a house. */
export function requests(app: App, server: Server) {
  const { records } = server
  const deviceAt = (hub: string) => records.devices.find(({ device_id }) => device_id === hub)

  app.post('/devices/claimable/', async c => {
    const { device_ids } = await readBody(c)
    if (!Array.isArray(device_ids) || device_ids.length > 20) throw fieldError('device_ids', 'Not valid.')
    const claimable = device_ids.filter(id => {
      const hub = readHubId(id)
      return server.hubs.has(hub) && !deviceAt(hub)
    })
    return c.json({ claimable })
  })

  app.post('/devices/claim/', async c => {
    const { account } = c.var
    const body = await readBody(c)
    const hub = readHubId(body.device_id)
    if (!server.hubs.has(hub)) throw notFound()
    const taken = deviceAt(hub)
    if (taken)
      throw new Refusal(409, {
        error: owns(taken, account) ? 'device_already_claimed' : 'device_claimed_by_other',
      })

    // The history of a hub that was removed stays with its number.
    const known = [...records.devices, ...records.events.map(({ device }) => ({ id: device ?? 0 }))]
    const device = newDevice({
      id: nextId(known),
      device_id: hub,
      name: `Device ${hub.toUpperCase()}`,
      house: readHouse(server, account, body),
      // Nobody knows it before the hub or a phone tells.
      ble_fw_version: 0,
      endpoints: readDoors(body),
      grants: [ownerGrant(account.id)],
    })
    records.devices.push(device)
    logEvent(server, account, { event_type: 'device_claimed', device: device.id })
    return c.json(deviceRecord(server, account, device), 201)
  })

  function readDoors({ endpoints }: Body): Endpoint[] {
    const doors: Body[] = Array.isArray(endpoints) ? endpoints : []
    const first = nextId(records.devices.flatMap(({ endpoints }) => endpoints))
    const isDoor = ({ kind, action }: Body) =>
      kind === 'entrance' ? action === 0 : kind === 'parking' && [1, 2, 3, 4].includes(Number(action))
    if (!doors.length || !doors.every(isDoor) || new Set(doors.map(door => door.action)).size < doors.length)
      throw new Refusal(400, { error: 'invalid_endpoints' })
    return doors.map((door, i) =>
      newEndpoint({
        id: first + i,
        order: i,
        kind: door.kind as Endpoint['kind'],
        action: Number(door.action),
        label: readText(door, 'label', 120),
        config: { ...(door.config as Endpoint['config']) },
      }),
    )
  }
}
