import { randomInt } from 'node:crypto'
import { toBase64 } from '../bytes.ts'
import { worldTime } from '../clock.ts'
import { ackOf, proofOf, readLogRecord, writeKeypadTable, writePinBlob } from '../keypad-tables.ts'
import { readPublicKey } from '../public-key.ts'
import { openDevice, ownDevice } from './access.ts'
import { fieldError, notFound, Refusal, readBody, readText } from './answers.ts'
import type { Device } from './devices.ts'
import { logEvent } from './events.ts'
import type { Server } from './index.ts'
import { forgetKeypad, type Keypad, keypadRecord, keypadTable, pinsOf } from './keypad-records.ts'
import { nextId } from './records.ts'
import type { App } from './subject.ts'

const HUB_FIRMWARE = 20
const MAX_RECORDS = 64

const refusal = (status: 400 | 409, detail: string) => new Refusal(status, { detail })

/** A keypad comes to a hub, shows whose it is, and goes; and what happened there. */
export function requests(app: App, server: Server) {
  const { records } = server

  app.get('/devices/:device/keypads/', c => {
    const device = ownDevice(server, c.var.account, c.req.param('device'))
    const own = records.keypads.filter(keypad => keypad.device === device.id)
    return c.json({ results: own.map(keypad => keypadRecord(server, device, keypad)) })
  })

  app.post('/devices/:device/keypads/', async c => {
    const device = ownDevice(server, c.var.account, c.req.param('device'))
    const body = await readBody(c)
    const public_key = readText(body, 'public_key')
    if (!readPublicKey(Buffer.from(public_key, 'hex')))
      throw fieldError('public_key', 'Not an uncompressed P-256 public key.')
    if (device.ble_fw_version < HUB_FIRMWARE) throw refusal(400, 'lock_not_supported')
    if (records.keypads.some(keypad => keypad.public_key === public_key))
      throw refusal(409, 'keypad_already_enrolled')
    if (records.keypads.some(keypad => keypad.device === device.id)) throw refusal(409, 'keypad_limit')
    const keypad: Keypad = {
      id: nextId(records.keypads),
      device: device.id,
      public_key,
      label: 'label' in body ? readText(body, 'label', 60) : '',
      acked_version: null,
      trusted: false,
      enrol_code: String(randomInt(100_000, 1_000_000)),
    }
    records.keypads.push(keypad)
    if (!records.keypadReleases.has(device.id)) records.keypadReleases.set(device.id, 0)
    return c.json(keypadRecord(server, device, keypad), 201)
  })

  app.get('/devices/:device/keypads/:keypad/', c => {
    const { device, keypad } = findKeypad(server, c)
    return c.json(keypadRecord(server, device, keypad))
  })

  app.patch('/devices/:device/keypads/:keypad/', async c => {
    const { device, keypad } = findKeypad(server, c)
    const body = await readBody(c)
    if ('label' in body) keypad.label = readText(body, 'label', 60)
    if (typeof body.fw_version === 'number') keypad.fw_version = body.fw_version
    return c.json(keypadRecord(server, device, keypad))
  })

  app.delete('/devices/:device/keypads/:keypad/', c => {
    const { device, keypad } = findKeypad(server, c)
    forgetKeypad(server, keypad)
    const event_data = { keypad_removed: keypad.id, label: keypad.label || 'Keypad' }
    logEvent(server, c.var.account, { event_type: 'settings_changed', event_data, device: device.id })
    return c.body(null, 204)
  })

  app.get('/devices/:device/keypads/:keypad/pin_blob/', c => {
    const { device, keypad } = findKeypad(server, c)
    const pins = pinsOf(server, device, keypad)
    const { keypad_id: keypadId } = keypadRecord(server, device, keypad)
    const blob = toBase64(writePinBlob({ ...pins, keypadId, hubId: device.device_id.toUpperCase() }))
    return c.json({ blob, version: pins.version, issued_at: pins.issuedAt })
  })

  app.post('/devices/:device/keypads/:keypad/ack/', async c => {
    const { device, keypad } = findKeypad(server, c)
    const ack = Buffer.from(readText(await readBody(c), 'ack'), 'hex')
    if (ack.length < 4 || !ack.equals(ackOf(ack.readUInt32BE(0), Buffer.from(keypad.public_key, 'hex'))))
      throw refusal(409, 'invalid_ack')
    keypad.acked_version = ack.readUInt32BE(0)
    return c.json(keypadRecord(server, device, keypad))
  })

  /** It counts once the code that only its owner sees was typed there. */
  app.post('/devices/:device/keypads/:keypad/confirm/', async c => {
    const { device, keypad } = findKeypad(server, c)
    const proof = Buffer.from(readText(await readBody(c), 'proof'), 'hex')
    const { sealed, pin_version } = keypadRecord(server, device, keypad)
    if (!sealed && keypad.acked_version !== pin_version) throw refusal(409, 'keypad_not_cleared')
    if (!proof.equals(proofOf(keypad.enrol_code, Buffer.from(keypad.public_key, 'hex'))))
      throw refusal(409, 'keypad_not_proven')
    if (!keypad.trusted) {
      const event_data = { keypad_added: keypad.id, label: keypad.label || 'Keypad' }
      logEvent(server, c.var.account, { event_type: 'settings_changed', event_data, device: device.id })
    }
    keypad.trusted = true
    return c.json(keypadRecord(server, device, keypad))
  })

  // ── Of the hub ────────────────────────────────────────────────────────────

  app.get('/devices/:device/keypad_table/', c => {
    const { device } = openDevice(server, c.var.account, c.req.param('device'))
    const table = keypadTable(server, device)
    if (!table) throw refusal(409, 'no_keypad')
    const log_cursor = Math.max(0, ...(records.keypadLogs.get(device.id) ?? []))
    return c.json({ blob: toBase64(writeKeypadTable(table)), version: table.version, log_cursor })
  })

  app.post('/devices/:device/keypad_unlock/', c => {
    const device = ownDevice(server, c.var.account, c.req.param('device'))
    const releases = records.keypadReleases.get(device.id)
    if (releases === undefined) throw refusal(409, 'no_keypad')
    records.keypadReleases.set(device.id, releases + 1)
    return c.json({})
  })

  app.post('/devices/:device/keypad_log/', async c => {
    const { device } = openDevice(server, c.var.account, c.req.param('device'))
    const { records: sent, age_ms } = await readBody(c)
    if (!Array.isArray(sent) || sent.length > MAX_RECORDS || typeof age_ms !== 'number')
      throw fieldError('records', 'Not a valid list.')
    if (!records.keypadReleases.has(device.id)) throw refusal(409, 'no_keypad')
    const read = sent.map(record => readLogRecord(Buffer.from(String(record), 'hex')))
    const index = read.indexOf(undefined)
    if (index >= 0) throw new Refusal(400, { detail: 'invalid_record', index })
    for (const record of read) if (record) noteRecord(server, device, record)
    return c.json({ cursor: Math.max(0, ...(records.keypadLogs.get(device.id) ?? [])) })
  })
}

export function findKeypad(
  server: Server,
  c: { var: { account: Parameters<typeof ownDevice>[1] }; req: { param(name: string): string | undefined } },
) {
  const device = ownDevice(server, c.var.account, c.req.param('device') ?? '')
  const keypad = server.records.keypads.find(
    ({ id, device: of }) => of === device.id && String(id) === c.req.param('keypad'),
  )
  if (!keypad) throw notFound()
  return { device, keypad }
}

/** Several phones may bring the same record, and so may the hub. */
function noteRecord(server: Server, device: Device, record: NonNullable<ReturnType<typeof readLogRecord>>) {
  const { records } = server
  const known = records.keypadLogs.get(device.id) ?? new Set()
  records.keypadLogs.set(device.id, known)
  if (known.has(record.seq)) return
  known.add(record.seq)
  const { at, outcome, digits } = record
  const code = records.keypadCodes.find(({ id }) => id === record.code)
  const person = records.accounts.find(({ id }) => id === code?.user) ?? null
  logEvent(server, person, {
    ...(outcome === 'opened'
      ? {
          event_type: 'door_unlock',
          event_data: { method: 'keypad', target: 'door', ...(code?.label && { code_label: code.label }) },
        }
      : { event_type: 'keypad_attempt', event_data: { outcome, ...(digits && { digits }) } }),
    device: device.id,
    endpoint: device.endpoints.find(({ kind }) => kind === 'entrance')?.id ?? null,
    created_at: new Date(at ? at * 1000 : worldTime()).toISOString(),
  })
}

/** A connected hub gets its codes and tells its log without any phone. */
export function catchUp(server: Server) {
  for (const device of server.records.devices) {
    const hub = server.hubs.get(device.device_id)
    const table = keypadTable(server, device)
    if (!hub?.isOnline || !table) continue
    if (table.version > hub.keypads.table.version)
      hub.takeTable({ kind: 'keypads', bytes: writeKeypadTable(table) })
    const known = server.records.keypadLogs.get(device.id)
    for (const bytes of hub.keypads.log.slice(Math.max(0, ...(known ?? [])))) {
      const record = readLogRecord(bytes)
      if (record) noteRecord(server, device, record)
    }
  }
}
