import type { Home } from '../home.ts'
import { ownDevice } from './access.ts'
import type { Account } from './accounts.ts'
import { type Body, fieldError, notFound, Refusal, readBody, readText } from './answers.ts'
import { newAutoClose } from './auto-close.ts'
import { endpointRecord } from './device-record.ts'
import { type Device, type Endpoint, newEndpoint } from './devices.ts'
import { logEvent } from './events.ts'
import type { Server } from './index.ts'
import { nextId } from './records.ts'
import type { App } from './subject.ts'

const KINDS: unknown[] = ['entrance', 'parking', 'car', 'ac', 'sensor']
const refusal = (error: string) => new Refusal(400, { error })

export const hands = {
  /** As its owner does it on a phone of theirs. */
  removeDoor({ server }: Home, id: number) {
    for (const device of server.records.devices)
      device.endpoints = device.endpoints.filter(endpoint => endpoint.id !== id)
  },
}

/** The doors of a hub, as its owner sets them up. */
export function requests(app: App, server: Server) {
  const endpointIn = (device: Device, id: string) => {
    const endpoint = device.endpoints.find(endpoint => String(endpoint.id) === id)
    if (!endpoint) throw notFound()
    return endpoint
  }

  app.post('/devices/:device/endpoints/', async c => {
    const { account } = c.var
    const device = ownDevice(server, account, c.req.param('device'))
    const change = readChange(device, await readBody(c))
    if (!change.kind || change.action === undefined) throw refusal('invalid_endpoints')
    const id = nextId(server.records.devices.flatMap(({ endpoints }) => endpoints))
    const order = Math.max(0, ...device.endpoints.map(({ order }) => order)) + 1
    const endpoint = newEndpoint({ order, ...change, id, kind: change.kind, action: change.action })
    device.endpoints.push(endpoint)
    settingsChanged(account, device, endpoint, { endpoint_added: id })
    return c.json(endpointRecord(server, account, device, endpoint), 201)
  })

  app.patch('/devices/:device/endpoints/:endpoint/', async c => {
    const { account } = c.var
    const device = ownDevice(server, account, c.req.param('device'))
    const endpoint = endpointIn(device, c.req.param('endpoint'))
    const body = await readBody(c)
    const change = readChange(device, body, endpoint)
    const before = { ...endpoint }
    Object.assign(endpoint, change)
    if (endpoint.kind !== before.kind || endpoint.action !== before.action) {
      endpoint.actuation_revision = before.actuation_revision + 1
      endpoint.parking_setup = null
    }
    const changed = {
      ...(endpoint.label !== before.label && { label: [before.label, endpoint.label] }),
      ...(change.auto_close && {
        auto_close_enabled: [before.auto_close?.enabled ?? false, change.auto_close.enabled],
      }),
    }
    settingsChanged(account, device, endpoint, { changed, endpoint_id: endpoint.id })
    return c.json(endpointRecord(server, account, device, endpoint))
  })

  app.delete('/devices/:device/endpoints/:endpoint/', c => {
    const device = ownDevice(server, c.var.account, c.req.param('device'))
    const endpoint = endpointIn(device, c.req.param('endpoint'))
    if (device.endpoints.length === 1) throw refusal('last_endpoint')
    if (device.sensor_endpoint === endpoint.id) throw refusal('sensor_watching_door')
    device.endpoints.splice(device.endpoints.indexOf(endpoint), 1)
    const event_data = { endpoint_removed: endpoint.id, label: endpoint.label }
    settingsChanged(c.var.account, device, endpoint, event_data)
    return c.body(null, 204)
  })

  function settingsChanged(account: Account, device: Device, endpoint: Endpoint, event_data: Body) {
    const where = { device: device.id, endpoint: endpoint.id }
    logEvent(server, account, { event_type: 'settings_changed', event_data, ...where })
  }
}

function readChange(device: Device, body: Body, endpoint?: Endpoint): Partial<Endpoint> {
  const change: Partial<Endpoint> = {}
  if ('label' in body) {
    change.label = readText(body, 'label', 120).trim()
    if (!change.label) throw refusal('label_required')
  }
  if ('kind' in body) {
    if (!KINDS.includes(body.kind)) throw refusal('invalid_endpoints')
    change.kind = body.kind as Endpoint['kind']
  }
  if ('action' in body) change.action = readAction(device, body.action, endpoint)
  if ('place' in body) change.place = body.place === null ? null : readText(body, 'place')
  if ('config' in body) change.config = { ...(body.config as Endpoint['config']) }
  if ('buttons' in body) {
    if (!Array.isArray(body.buttons)) throw refusal('invalid_buttons')
    change.buttons = body.buttons.map(button => ({
      ...button,
      action: readAction(device, button.action, endpoint),
    }))
  }
  // An empty record takes the style away.
  if ('style' in body)
    change.style = Object.keys(body.style ?? {}).length ? (body.style as Endpoint['style']) : null
  if ('auto_close' in body) {
    const { enabled, secs = endpoint?.auto_close?.secs ?? 180 } = body.auto_close as {
      enabled?: unknown
      secs?: unknown
    }
    if (typeof enabled !== 'boolean' || typeof secs !== 'number' || secs < 60 || secs > 900)
      throw fieldError('auto_close', 'Not valid.')
    change.auto_close = newAutoClose({ enabled, secs })
  }
  return change
}

/** Two doors can't hang on one output. */
function readAction(device: Device, action: unknown, endpoint?: Endpoint) {
  if (typeof action !== 'number') throw refusal('invalid_endpoints')
  const isTaken = device.endpoints.some(
    other =>
      other !== endpoint &&
      (other.action === action || other.buttons.some(button => button.action === action)),
  )
  if (isTaken) throw refusal('button_taken')
  return action
}
