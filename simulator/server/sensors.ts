/*
 * Sets what a hub's sensor watches, as the id of one of the hub's endpoints or null. That is
 * either a door it already has or a spot, an endpoint of kind sensor made just for this. The
 * helpers bring the hub's endpoints in line and return the id; the PATCH request then stores it
 * and logs the change.
 */
import { ownDevice } from './access.ts'
import { type Body, fieldError, readBody, readText } from './answers.ts'
import { deviceRecord } from './device-record.ts'
import { type Device, newEndpoint } from './devices.ts'
import { logEvent } from './events.ts'
import type { Server } from './index.ts'
import { nextId } from './records.ts'
import type { App } from './subject.ts'

/**
 * The action that marks a spot among a hub's endpoints. It is looked up by this number, and a new
 * spot replaces the old one.
 */
const WATCHED_SPOT = 20

/** Which door a hub's sensor watches. */
export function requests(app: App, server: Server) {
  app.patch('/devices/:device/sensor-endpoint/', async c => {
    const { account } = c.var
    const device = ownDevice(server, account, c.req.param('device'))
    // Read before the helpers run, since forgetSpot may already clear it and the log needs the old
    // value.
    const before = device.sensor_endpoint
    const body = await readBody(c)
    device.sensor_endpoint = 'spot' in body ? watchSpot(device, body.spot as Body) : watchDoor(device, body)
    logEvent(server, account, {
      event_type: 'settings_changed',
      event_data: { changed: { sensor_endpoint: [before, device.sensor_endpoint] } },
      device: device.id,
      endpoint: device.sensor_endpoint,
    })
    return c.json(deviceRecord(server, account, device))
  })

  /** A phone has told the hub to let its sensor go: what the server knew of the door is void. */
  app.post('/devices/:device/sensor-release/', c => {
    const device = ownDevice(server, c.var.account, c.req.param('device'))
    server.records.doors.set(device.id, null)
    forgetSpot(device)
    return c.json({})
  })

  function watchDoor(device: Device, { endpoint }: Body) {
    // Null is a valid choice and means no door. A body without an endpoint is refused, as
    // undefined matches no id.
    if (endpoint !== null && !device.endpoints.some(({ id }) => id === endpoint))
      throw fieldError('endpoint', 'No such door.')
    // Choosing what is already watched must change nothing: if that is the spot, forgetting it
    // would delete the endpoint just chosen.
    if (endpoint !== device.sensor_endpoint) forgetSpot(device)
    return endpoint as number | null
  }

  /** A spot is nothing without its sensor. */
  function forgetSpot(device: Device) {
    const spot = device.endpoints.find(({ action }) => action === WATCHED_SPOT)
    // Without a spot this compares with undefined and leaves the sensor as it is, and the filter
    // below removes nothing.
    if (device.sensor_endpoint === spot?.id) device.sensor_endpoint = null
    device.endpoints = device.endpoints.filter(endpoint => endpoint !== spot)
  }

  /** Something that only the sensor knows, such as a window. */
  function watchSpot(device: Device, spot: Body) {
    const known = device.endpoints.find(({ action }) => action === WATCHED_SPOT)
    // A spot that is described anew keeps its id. A new one is numbered across the endpoints of
    // all hubs, not just this one's.
    const id = known?.id ?? nextId(server.records.devices.flatMap(({ endpoints }) => endpoints))
    const place = readText(spot, 'place')
    const endpoint = newEndpoint({
      id,
      kind: 'sensor',
      action: WATCHED_SPOT,
      label: readText(spot, 'label'),
      place,
    })
    device.endpoints = [...device.endpoints.filter(other => other !== known), endpoint]
    return id
  }
}
