import { toBase64 } from '../bytes.ts'
import { hashOf, newRelease, pack, type Release, writeManifest } from '../releases.ts'
import { openDevice, owns } from './access.ts'
import { fieldError, readBody } from './answers.ts'
import { logEvent } from './events.ts'
import type { Server } from './index.ts'
import { keyList } from './lists.ts'
import type { App } from './subject.ts'
import { numberOn } from './versions.ts'

export const records = () => ({
  /** The newest firmware for each kind of device. */
  releases: { hub: newRelease(38), sensor: newRelease(4, 12_000) },
})

export function requests(app: App, server: Server) {
  const offer = (path: string, release: () => Release) => {
    app.get(path, c => {
      const { version, image, notes } = release()
      const manifest = toBase64(writeManifest({ version, image }))
      return c.json({ version, size: image.length, sha256: hashOf(image), manifest, notes })
    })
    app.get(`${path}image/`, c => {
      const { version, image } = release()
      const isPacked = c.req.query('encoding') === 'deflate'
      return c.json({
        version,
        image: toBase64(isPacked ? pack(image) : image),
        encoding: isPacked ? 'deflate' : 'raw',
      })
    })
  }
  offer('/devices/firmware/latest/', () => server.records.releases.hub)
  offer('/devices/firmware/sensor/latest/', () => server.records.releases.sensor)

  /** What a phone has read of a hub. */
  app.post('/devices/:device/fw-version/', async c => {
    const { device } = openDevice(server, c.var.account, c.req.param('device'))
    const { version, allowlist_version, keypad_table_version } = await readBody(c)
    if (typeof version !== 'number') throw fieldError('version', 'A valid integer is required.')
    if (version > device.ble_fw_version && device.ble_fw_version > 0)
      logEvent(server, c.var.account, { event_type: 'firmware_updated', device: device.id })
    // By an older number a guest would be rid of their hours: older hubs keep none.
    if (version > device.ble_fw_version || owns(device, c.var.account)) device.ble_fw_version = version
    if (Number(allowlist_version) > keyList(server, device, { byPhone: true }).version)
      numberOn(server, `keys ${device.device_id}`, Number(allowlist_version))
    if (typeof keypad_table_version === 'number') {
      server.records.heldKeypadTables.set(device.id, keypad_table_version)
      numberOn(server, `keypads ${device.device_id}`, keypad_table_version)
    }
    return c.json({})
  })
}
