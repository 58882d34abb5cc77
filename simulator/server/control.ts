import { worldTime } from '../clock.ts'
import { keyIdOf, SCOPE, withinHours } from '../tables.ts'
import { opcodesOf, openDevice, rangesOf, scopeFor, scopeOf } from './access.ts'
import { fieldError, forbidden, Refusal, readBody } from './answers.ts'
import { logEvent } from './events.ts'
import type { Server } from './index.ts'
import { keyList, pushTables } from './lists.ts'
import { logOpening } from './openings.ts'
import type { App } from './subject.ts'
import type { Fault } from './traffic.ts'

const ACCEPTED = 1
const UNKNOWN_KEY = 2
const STALE_NONCE = 4
/** What has waited longer on its way would open the door when nobody stands there any more. */
const NONCE_LIFE_MS = 60_000
const KEY_LENGTH = 65
const SIGNATURE_LENGTH = 64
const COMMAND_AT = KEY_LENGTH + SIGNATURE_LENGTH

/**
 * The answers that a phone can get besides those that follow from the state of hubs and grants, for tests that try
 * each: `server.disturb('POST /devices/5/control/', CONTROL_FAULTS['not delivered'])`. After "lose answer" the hub has
 * acted, and after "lose" nobody has heard of the command.
 */
export const CONTROL_FAULTS = {
  'not delivered': { status: 502, body: { error: 'device_unreachable', code: 'command_not_delivered' } },
  'app too old': { status: 426, body: { error: 'Update the app.', code: 'app_update_required' } },
  'too many': { status: 429, body: { detail: 'Request was throttled.' } },
  'not understood': { status: 400, body: { detail: 'JSON parse error.' } },
  conflict: { status: 409, body: { error: 'device_busy' } },
  unprocessable: { status: 422, body: { error: 'invalid_command' } },
  'server error': { status: 500 },
  'error page': 'error page',
  lose: 'lose',
  'lose answer': 'lose answer',
} satisfies Record<string, Fault>

/** The server's road to a door: it hands out the hub's nonce and passes the signed command on. */
export function requests(app: App, server: Server) {
  /** When each person last got a nonce of a hub. */
  const askedAt = new Map<string, number>()

  app.get('/devices/:device/nonce/', c => {
    const { device } = openDevice(server, c.var.account, c.req.param('device'))
    const hub = server.hubs.get(device.device_id)
    if (!hub?.isOnline) throw new Refusal(409, { error: 'device_offline' })
    askedAt.set(`${device.id} ${c.var.account.id}`, worldTime())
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
    if (hours.length && !withinHours(hours, worldTime())) {
      const where = { device: device.id, endpoint: endpoint?.id }
      logEvent(server, account, { event_type: 'unlock_denied', ...where })
      throw new Refusal(403, { detail: 'outside_hours', error: 'Outside your access hours.', hours })
    }

    const hub = server.hubs.get(device.device_id)
    if (!hub?.isOnline) throw new Refusal(503, { error: 'device_offline', code: 'command_not_delivered' })
    const age = worldTime() - (askedAt.get(`${device.id} ${account.id}`) ?? 0)
    const result = age > NONCE_LIFE_MS ? STALE_NONCE : hub.receive(payload, askerOf(account))
    if (result === ACCEPTED) {
      const target = scope === SCOPE.garage ? 'garage' : 'door'
      logOpening(server, account, device, {
        method: 'remote',
        action: opcode,
        endpoint: endpoint?.id,
        target,
      })
      return c.json({ status: 'ok', result })
    }
    if (result !== UNKNOWN_KEY) return c.json({ status: 'rejected', result })

    const isRetry = c.req.header('X-Unlock-Retry') === 'allowlist'
    if (!isRetry) pushTables(server, device)
    return c.json({
      status: 'rejected',
      result,
      allowlist_updated: !isRetry,
      // The key is on the server's list, and the hub just hasn't taken that yet.
      allowlist_cloud: keyList(server, device).keys.has(keyIdOf(payload.subarray(0, KEY_LENGTH))),
    })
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
