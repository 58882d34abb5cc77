import { worldTimeIso } from '../clock.ts'
import { ownDevice } from './access.ts'
import { type Body, fieldError, readBody, readText } from './answers.ts'
import type { Server } from './index.ts'
import { needInstaller } from './installer.ts'
import type { App } from './subject.ts'

interface RadioCode {
  button: number
  /** Hexadecimal, in lower case. */
  code: string
  /** Bit period in µs. */
  t: number
  updated_at: string
}

/** By device: what its remote buttons send, for the next phone that shows them. */
export const records = () => ({ radioCodes: new Map<number, RadioCode[]>() })

export function requests(app: App, server: Server) {
  const codesOf = (device: { id: number }) => server.records.radioCodes.get(device.id) ?? []

  app.get('/devices/:device/radio-codes/', c => {
    return c.json({ codes: codesOf(ownDevice(server, c.var.account, c.req.param('device'))) })
  })

  app.put('/devices/:device/radio-codes/', async c => {
    const device = ownDevice(server, c.var.account, c.req.param('device'))
    needInstaller(c, server)
    const body = await readBody(c)
    const button = readButton(body)
    const code = readText(body, 'code')
    if (!/^[0-9a-f]{1,6}$/.test(code)) throw fieldError('code', 'Not valid.')
    if (typeof body.t !== 'number' || body.t < 150 || body.t > 800) throw fieldError('t', 'Not valid.')
    const others = codesOf(device).filter(other => other.button !== button)
    const codes = [...others, { button, code, t: body.t, updated_at: worldTimeIso() }]
    server.records.radioCodes.set(device.id, codes)
    return c.json({ codes })
  })

  app.delete('/devices/:device/radio-codes/', async c => {
    const device = ownDevice(server, c.var.account, c.req.param('device'))
    needInstaller(c, server)
    const button = readButton(await readBody(c))
    const codes = codesOf(device).filter(other => other.button !== button)
    server.records.radioCodes.set(device.id, codes)
    return c.body(null, 204)
  })
}

function readButton({ button }: Body): number {
  if (typeof button !== 'number' || button < 1 || button > 4) throw fieldError('button', 'Not valid.')
  return button
}
