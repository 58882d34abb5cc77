import { worldTimeIso } from '../clock.ts'
import { openDevice, owns } from './access.ts'
import type { Account } from './accounts.ts'
import { notFound, Refusal, readBody } from './answers.ts'
import type { Device, Endpoint } from './devices.ts'
import { commandThatMoved } from './doors.ts'
import { logEvent } from './events.ts'
import type { Server } from './index.ts'
import { signCommand } from './own-key.ts'
import type { App } from './subject.ts'

export interface AutoClose {
  enabled: boolean
  secs: number
  /** Somebody keeps the gate open. */
  holding: boolean
  last_missed: { at: string; reason: string } | null
}

export const newAutoClose = (change: Partial<AutoClose> = {}): AutoClose => ({
  enabled: false,
  secs: 180,
  holding: false,
  last_missed: null,
  ...change,
})

const ACCEPTED = 1
const UNKNOWN_KEY = 2
/** A gate that hasn't closed by then won't. */
const CLOSING_MS = 30_000

export function requests(app: App, server: Server) {
  const timers = new Map<number, ReturnType<typeof setTimeout>>()
  /** Gates that only their sensor calls open: one that has come loose says so of a closed gate, too. */
  const doubtful = new Set<number>()
  /** By gate: when the command came that has moved it last. None moves it twice. */
  const lastMoves = new Map<number, number>()
  const closeLater = (device: Device, endpoint: Endpoint) => {
    clearTimeout(timers.get(endpoint.id))
    const { enabled, secs } = endpoint.auto_close ?? newAutoClose()
    if (enabled && !doubtful.has(endpoint.id))
      timers.set(endpoint.id, setTimeout(close, secs * 1000, server, device, endpoint))
  }

  server.doorMoved.subscribe(({ device, open }) => {
    const gate = device.endpoints.find(({ id }) => id === device.sensor_endpoint)
    if (!gate?.auto_close) return
    gate.auto_close.holding = false
    // Its only button would open a closed gate.
    const command = commandThatMoved(server, device, lastMoves.get(gate.id))
    if (command) lastMoves.set(gate.id, command.at)
    const isSure = command !== undefined || gate.buttons.some(({ role }) => role === 'close')
    if (isSure) doubtful.delete(gate.id)
    else doubtful.add(gate.id)
    if (open) closeLater(device, gate)
    else clearTimeout(timers.get(gate.id))
  })

  app.post('/devices/:device/endpoints/:endpoint/auto-close/hold/', async c => {
    const { device } = openDevice(server, c.var.account, c.req.param('device'))
    const gate = device.endpoints.find(({ id }) => String(id) === c.req.param('endpoint'))
    if (!gate) throw notFound()
    const isOpen = server.records.doors.get(device.id)?.open === true
    if (!gate.auto_close?.enabled || !isOpen) throw new Refusal(409, { error: 'not_open' })
    gate.auto_close.holding = (await readBody(c)).hold === true
    if (!gate.auto_close.holding) closeLater(device, gate)
    return c.json(autoCloseRecord(server, c.var.account, device, gate))
  })
}

/** What somebody can know and do about a gate that closes by itself; none for other doors. */
export function autoCloseRecord(server: Server, account: Account, device: Device, gate: Endpoint) {
  if (gate.kind !== 'parking' || gate.action < 1 || gate.action > 4) return undefined
  const reason = obstacle(server, account, device, gate)
  return {
    ...(gate.auto_close ?? newAutoClose()),
    available: true,
    eligible: reason === null,
    reason,
    key_on_lock: server.hubs.get(device.device_id)?.list.keys.has(server.records.ownKey.id) ?? false,
  }
}

function obstacle(server: Server, account: Account, device: Device, { id, buttons }: Endpoint) {
  if (!owns(device, account)) return 'not_owner'
  if (device.sensor_endpoint !== id) return 'no_sensor'
  if (buttons.length > 1 && !buttons.some(({ role }) => role === 'close')) return 'no_close_button'
  return server.hubs.get(device.device_id)?.isOnline ? null : 'lock_offline'
}

function close(server: Server, device: Device, gate: Endpoint) {
  const isOpen = () => server.records.doors.get(device.id)?.open === true
  if (!gate.auto_close?.enabled || gate.auto_close.holding || !isOpen()) return
  const failure = sendClose(server, device, gate)
  if (failure) return miss(server, device, gate, failure)
  gate.auto_close.last_missed = null
  const event = logEvent(server, null, {
    event_type: 'door_unlock',
    event_data: { method: 'auto_close' },
    device: device.id,
    endpoint: gate.id,
  })
  setTimeout(() => {
    if (isOpen()) miss(server, device, gate, 'still_open')
    else event.event_data.closed_confirmed = true
  }, CLOSING_MS)
}

function sendClose(server: Server, device: Device, { action, buttons, config }: Endpoint) {
  const hub = server.hubs.get(device.device_id)
  if (!hub?.isOnline) return 'lock_offline'
  const opcode = buttons.find(({ role }) => role === 'close')?.action ?? action
  const pulse = typeof config.pulseMs === 'number' ? config.pulseMs : 500
  const command = Uint8Array.of(opcode, pulse >> 8, pulse & 255, 0x80, 0, 0)
  const result = hub.receive(signCommand(server, hub.freshNonce('server'), command), 'server')
  if (result === ACCEPTED) return undefined
  return result === UNKNOWN_KEY ? 'key_not_on_lock' : 'no_answer'
}

function miss(server: Server, device: Device, gate: Endpoint, reason: string) {
  const where = { device: device.id, endpoint: gate.id }
  logEvent(server, null, { event_type: 'auto_close_missed', event_data: { reason }, ...where })
  if (gate.auto_close) gate.auto_close.last_missed = { at: worldTimeIso(), reason }
}
