import { randomBytes } from 'node:crypto'
import { newDevice, newEndpoint, ownerGrant } from './server/devices.ts'
import { logEvent } from './server/events.ts'
import { familyHome, SCENES, type Scene } from './server/household.ts'
import { createServer, type Records, type Server } from './server/index.ts'
import { nextId } from './server/records.ts'
import { createWorld, type World } from './world.ts'

/** A world with a server that knows its hubs. */
export interface Home {
  world: World
  server: Server
}

/**
 * A home with something in it:
 *
 *   createHome()              // a family with two hubs
 *   createHome(household())   // the same with a hub of each kind of firmware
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
export function plugIn({ world, server }: Home) {
  for (const { device_id, ble_fw_version, wifi_ssid, sensor_endpoint } of server.records.devices) {
    if (world.hubs.has(device_id)) continue
    const hub = world.addHub({ id: device_id, firmware: ble_fw_version })
    hub.network.state = wifi_ssid ? 3 : 0
    if (sensor_endpoint) hub.setDoor({ paired: true, open: false })
  }
}

export const hands = {
  /** The home gets something more. */
  addScene(home: Home, scene: Scene) {
    SCENES[scene](home.server.records, Date.now())
    plugIn(home)
  },

  /** The newest house gets a hub that is ready to open its door. */
  giveHub(home: Home) {
    const { records } = home.server
    const house = records.houses.at(-1)
    const owner = house?.members.find(({ role }) => role === 'owner')
    if (!house || !owner) throw new Error('There is no house yet.')
    const id = nextId(records.devices)
    const device = newDevice({
      id,
      device_id: randomBytes(4).toString('hex'),
      name: 'Front door',
      house: house.id,
      wifi_ssid: 'Home',
      endpoints: [newEndpoint({ id: id * 10 + 1, kind: 'entrance', action: 0 })],
      grants: [ownerGrant(owner.account)],
    })
    records.devices.push(device)
    logEvent(home.server, records.accounts.find(account => account.id === owner.account) ?? null, {
      event_type: 'device_claimed',
      device: id,
    })
    plugIn(home)
    return { id: device.device_id, house: house.name }
  },
}
