import { SCOPE, withinHours } from '../tables.ts'
import { opcodesOf, openDevice, rangesOf, scopeFor, scopeOf } from './access.ts'
import { fieldError, forbidden, Refusal, readBody } from './answers.ts'
import { logEvent } from './events.ts'
import type { Server } from './index.ts'
import { pushTables } from './lists.ts'
import type { App } from './subject.ts'

const ACCEPTED = 1
const UNKNOWN_KEY = 2
/** Public key and signature stand before the command. */
const COMMAND_AT = 65 + 64

/** The server's road to a door: it hands out the hub's nonce and passes the signed command on. */
export function requests(app: App, server: Server) {
  app.get('/devices/:device/nonce/', c => {
    const { device } = openDevice(server, c.var.account, c.req.param('device'))
    const hub = server.hubs.get(device.device_id)
    if (!hub?.isOnline) throw new Refusal(409, { error: 'device_offline' })
    return c.json({ nonce: Buffer.from(hub.freshNonce(askerOf(c.var.account))).toString('hex') })
  })

  app.post('/devices/:device/control/', async c => {
    const { account } = c.var
    const { device, grant } = openDevice(server, account, c.req.param('device'))
    const payload = readBlob(await readBody(c))
    const opcode = payload[COMMAND_AT] ?? 0
    const scope = scopeFor(opcode)
    if (!(scopeOf(grant) & scope)) throw forbidden()

    const endpoint = device.endpoints.find(door => opcodesOf(door).includes(opcode))
    const hours = endpoint ? rangesOf(grant.hours, endpoint.id) : []
    if (hours.length && !withinHours(hours, Date.now()))
      throw new Refusal(403, { detail: 'outside_hours', error: 'Outside your access hours.', hours })

    const hub = server.hubs.get(device.device_id)
    if (!hub?.isOnline) throw new Refusal(503, { error: 'device_offline', code: 'command_not_delivered' })
    const result = hub.receive(payload, askerOf(account))
    if (result === ACCEPTED) {
      logEvent(server, account, {
        event_type: 'door_unlock',
        event_data: {
          method: 'remote',
          target: scope === SCOPE.garage ? 'garage' : 'door',
          button: endpoint?.buttons.find(({ action }) => action === opcode)?.role,
        },
        device: device.id,
        endpoint: endpoint?.id ?? null,
      })
      return c.json({ status: 'ok', result })
    }
    const isRetry = c.req.header('X-Unlock-Retry') === 'allowlist'
    const updates = result === UNKNOWN_KEY && !isRetry
    if (updates) pushTables(server, device)
    return c.json({ status: 'rejected', result, allowlist_updated: updates, allowlist_cloud: false })
  })
}

const askerOf = ({ id }: { id: number }) => `account ${id}`

function readBlob({ action, parameters }: Record<string, unknown>) {
  if (action !== 'unlock') throw fieldError('action', `"${action}" is not a valid choice.`)
  const blob = parameters && typeof parameters === 'object' && 'blob' in parameters ? parameters.blob : null
  if (typeof blob !== 'string' || !/^([0-9a-f]{2})+$/.test(blob) || blob.length < COMMAND_AT * 2)
    throw fieldError('parameters', 'Not a signed command.')
  return Buffer.from(blob, 'hex')
}
