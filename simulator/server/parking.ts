import { openDevice, owns } from './access.ts'
import { fieldError, forbidden, notFound, Refusal, readBody } from './answers.ts'
import { endpointRecord } from './device-record.ts'
import type { Server } from './index.ts'
import type { App } from './subject.ts'

/** A model of gate receiver that the app can lead its owner through. */
export interface Receiver {
  slug: string
  revision: number
  model_name: string
  min_firmware: number
  pulse_ms: number
  repeat: number
  gap_ms: number
  image_url: string
  button_x: number
  button_y: number
  indicator_x: number | null
  indicator_y: number | null
  instruction_fa: string
  instruction_en: string
  exit_instruction_fa: string
  exit_instruction_en: string
}

/** None: the app then has a model of its own. */
export const records = () => ({ receivers: [] as Receiver[] })

const picture = (box: string, light: string) =>
  `data:image/svg+xml,${encodeURIComponent(
    `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 400 300"><rect width="400" height="300" fill="#d9dee6"/>
      <rect x="90" y="40" width="220" height="220" rx="14" fill="${box}"/>
      <circle cx="200" cy="180" r="16" fill="#c33"/><circle cx="250" cy="180" r="7" fill="${light}"/></svg>`,
  )}`

export const newReceiver = (model: Pick<Receiver, 'slug' | 'model_name'> & Partial<Receiver>): Receiver => ({
  revision: 1,
  min_firmware: 5,
  pulse_ms: 400,
  repeat: 3,
  gap_ms: 600,
  image_url: picture('#4a5568', '#4d8'),
  button_x: 0.5,
  button_y: 0.6,
  indicator_x: 0.625,
  indicator_y: 0.6,
  instruction_fa: 'دکمهٔ قرمز را یک بار بزنید.',
  instruction_en: 'Press the red button once.',
  exit_instruction_fa: 'صبر کنید تا چراغ سبز خاموش شود.',
  exit_instruction_en: 'Wait until the green light is off.',
  ...model,
})

/** Gates whose receiver has learned a button of the hub. */
export function requests(app: App, server: Server) {
  app.get('/parking-receivers/', c => c.json(server.records.receivers))

  app.put('/devices/:device/endpoints/:endpoint/parking-setup/', async c => {
    const { account } = c.var
    const { device } = openDevice(server, account, c.req.param('device'))
    if (!owns(device, account)) throw forbidden()
    const gate = device.endpoints.find(({ id }) => String(id) === c.req.param('endpoint'))
    if (!gate) throw notFound()
    const setup = await readBody(c)
    if (setup.method !== 'user_test') throw fieldError('method', 'Not valid.')
    const isSame =
      gate.kind === 'parking' &&
      setup.action === gate.action &&
      setup.mappingRevision === gate.actuation_revision
    if (!isSame) throw new Refusal(409, { error: 'endpoint_changed' })
    // As the database writes times.
    const confirmedAt = new Date(String(setup.confirmedAt)).toISOString().replace('Z', '000+00:00')
    gate.parking_setup = { ...setup, confirmedAt }
    return c.json(endpointRecord(server, account, device, gate))
  })
}
