import { worldTime } from '../clock.ts'
import { printOf } from '../keypad-tables.ts'
import { isActive } from './access.ts'
import { type Body, notFound, Refusal, readBody, readText } from './answers.ts'
import type { Device } from './devices.ts'
import { logEvent } from './events.ts'
import type { Server } from './index.ts'
import { endOf, type Keypad, type KeypadCode } from './keypad-records.ts'
import { findKeypad } from './keypads.ts'
import { nextId } from './records.ts'
import type { App } from './subject.ts'

const MAX_CODES = 32

const refusal = (detail: string) => new Refusal(400, { detail })

/** The codes of a keypad, and whose they are. */
export function requests(app: App, server: Server) {
  const { records } = server
  const path = '/devices/:device/keypads/:keypad/codes/'

  app.get(path, c => {
    const { device, keypad } = findKeypad(server, c)
    const own = records.keypadCodes.filter(code => code.keypad === keypad.id)
    return c.json({ results: own.map(code => codeRecord(device, code)) })
  })

  app.post(path, async c => {
    const { device, keypad } = findKeypad(server, c)
    const body = await readBody(c)
    if (records.keypadCodes.filter(code => code.keypad === keypad.id).length >= MAX_CODES)
      throw refusal('code_limit')
    const code: KeypadCode = {
      id: nextId(records.keypadCodes),
      keypad: keypad.id,
      print: readPin(body, keypad),
      ...readOwner(body, device),
      valid_from: null,
      valid_until: readEnd(body),
    }
    records.keypadCodes.push(code)
    const event_data = { code_added: code.id, label: code.label, target_name: nameOf(code.user) }
    logEvent(server, c.var.account, { event_type: 'settings_changed', event_data, device: device.id })
    return c.json(codeRecord(device, code), 201)
  })

  app.patch(`${path}:code/`, async c => {
    const { device, keypad } = findKeypad(server, c)
    const code = findCode(keypad, c.req.param('code'))
    const body = await readBody(c)
    if ('pin' in body) code.print = readPin(body, keypad, code)
    if ('user' in body) Object.assign(code, readOwner(body, device))
    if ('valid_until' in body) code.valid_until = readEnd(body)
    return c.json(codeRecord(device, code))
  })

  app.delete(`${path}:code/`, c => {
    const { device, keypad } = findKeypad(server, c)
    const code = findCode(keypad, c.req.param('code'))
    records.keypadCodes.splice(records.keypadCodes.indexOf(code), 1)
    const event_data = { code_removed: code.id, label: code.label || nameOf(code.user) }
    logEvent(server, c.var.account, { event_type: 'settings_changed', event_data, device: device.id })
    return c.body(null, 204)
  })

  function findCode(keypad: Keypad, id: string) {
    const code = records.keypadCodes.find(code => code.keypad === keypad.id && String(code.id) === id)
    if (!code) throw notFound()
    return code
  }

  function readPin(body: Body, keypad: Keypad, own?: KeypadCode) {
    const pin = readText(body, 'pin')
    if (!/^\d{6,8}$/.test(pin)) throw refusal('invalid_pin')
    const print = printOf(pin)
    if (records.keypadCodes.some(code => code !== own && code.keypad === keypad.id && code.print === print))
      throw refusal('pin_in_use')
    return print
  }

  function readOwner(body: Body, device: Device) {
    if (typeof body.user !== 'number')
      return { user: null, label: 'label' in body ? readText(body, 'label', 60) : '' }
    const grant = device.grants.find(({ account }) => account === body.user)
    if (!grant || !isActive(grant)) throw refusal('user_no_access')
    if (!grant.can_control_door) throw refusal('scope_not_granted')
    return { user: body.user, label: '' }
  }

  function readEnd({ valid_until }: Body) {
    if (typeof valid_until !== 'string') return null
    if (!(Date.parse(valid_until) > worldTime())) throw refusal('valid_until_in_past')
    return valid_until
  }

  function nameOf(user: number | null) {
    const account = records.accounts.find(({ id }) => id === user)
    return account ? [account.first_name, account.last_name].join(' ').trim() : ''
  }

  function codeRecord(device: Device, code: KeypadCode) {
    const { print, keypad, user, ...fields } = code
    const end = endOf(server, device, code)
    return {
      ...fields,
      user: user === null ? null : { id: user, name: nameOf(user) },
      is_expired: end === undefined || (end > 0 && end * 1000 <= worldTime()),
    }
  }
}
