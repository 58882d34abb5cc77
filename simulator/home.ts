import { createServer, household } from './server/index.ts'
import { createWorld } from './world.ts'

/** A world with something in it: the ready-made household, its hubs and a server that knows them. */
export function createHome() {
  const world = createWorld()
  const records = household()
  for (const { device_id, ble_fw_version, wifi_ssid, sensor_endpoint } of records.devices) {
    const hub = world.addHub({ id: device_id, firmware: ble_fw_version })
    hub.network = wifi_ssid ? 3 : 0
    if (sensor_endpoint) hub.setDoor({ paired: true, open: false })
  }
  const server = createServer({
    records,
    hubs: world.hubs,
    onSms: ({ text }) => world.tellPhones({ type: 'sms', text }),
  })
  world.server = server
  return { world, server }
}

export type Home = ReturnType<typeof createHome>
