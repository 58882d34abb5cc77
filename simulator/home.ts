import { Door } from './door.ts'
import { nameOfOutput } from './hub/outputs.ts'
import type { Device, Endpoint } from './server/devices.ts'
import { familyHome } from './server/household.ts'
import { createServer, type Records, type Server } from './server/index.ts'
import { notify } from './server/push.ts'
import { SCENES, type Scene } from './server/scenes.ts'
import { SCOPE } from './tables.ts'
import type { Row } from './thing.ts'
import { createWorld, type World } from './world.ts'

/** A world with a server that knows its hubs. */
export interface Home {
  world: World
  server: Server
}

/**
 * A home with something in it:
 *
 *   const home = createHome()                       // a family with two hubs
 *   createHome(household())                         // the same with a hub of each kind of firmware
 *   hands.addScene(home, 'second house')            // more of it: `SCENES` in server/scenes.ts
 */
export function createHome(records: Records = familyHome()): Home {
  const world = createWorld()
  const server = createServer({
    records,
    hubs: world.hubs,
    onSms: ({ text }) => world.tellPhones({ type: 'sms', text }),
    onPush: (token, notice) => world.push(token, notice),
  })
  world.server = server
  plugIn({ world, server })
  return { world, server }
}

/** Every hub that the server knows stands somewhere near. */
function plugIn({ world, server }: Home) {
  for (const device of server.records.devices) {
    if (world.hubs.has(device.device_id)) continue
    const doors = device.endpoints.filter(({ kind }) => DOORS.includes(kind)).map(doorOf)
    const hub = world.addHub({
      id: device.device_id,
      firmware: device.ble_fw_version,
      online: device.wifi_ssid !== null,
      // There are doors around a hub that the server knows none of.
      ...(doors.length > 0 && { doors }),
    })
    hub.network.wifi = { name: device.wifi_ssid ?? '', password: '' }
    if (device.endpoints.some(endpoint => endpoint.auto_close?.enabled))
      hub.allow(server.records.ownKey.raw, SCOPE.garage)
    const watched = device.endpoints.find(({ id }) => id === device.sensor_endpoint)
    if (!watched) continue
    hub.sensor.door = hub.doors.find(({ name }) => name === nameOf(watched)) ?? hub.sensor.door
    hub.setDoor({ paired: true, open: false })
  }
}

const DOORS = ['entrance', 'parking', 'sensor']

const nameOf = ({ kind, label }: Endpoint) => label || (kind === 'parking' ? 'Gate' : 'Entrance')

/** The receivers of the family's gates know their buttons. */
function doorOf(endpoint: Endpoint) {
  const { kind, action, buttons } = endpoint
  const roles = buttons.length ? buttons : [{ action, role: 'toggle' }]
  const isGate = kind === 'parking'
  return new Door(
    nameOf(endpoint),
    isGate ? Object.fromEntries(roles.map(({ action, role }) => [action, role])) : undefined,
  )
}

/** What a press of each door in the app has to move. */
export const outputsOf = ({ endpoints }: Device): Row => ({
  name: 'In the app',
  says:
    endpoints.map(endpoint => `${nameOf(endpoint)}: ${nameOfOutput(endpoint.action)}`).join(', ') ||
    'no doors',
})

export const hands = {
  /** The home of the person with this id, else that of the first one, gets something more. */
  addScene(home: Home, scene: Scene, person?: number) {
    const { records } = home.server
    SCENES[scene](records, records.accounts.find(({ id }) => id === person) ?? records.accounts[0]!)
    plugIn(home)
    tellFamily(home)
  },
}

/** The apps that are open load anew when they hear of something in their house. */
function tellFamily({ server }: Home) {
  const people = server.records.accounts.map(({ id }) => id)
  notify(server, people, 'access', {
    title: 'Zemi',
    body: 'Your home has changed.',
    data: { kind: 'access' },
  })
}
