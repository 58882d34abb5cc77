import { randomBytes } from 'node:crypto'
import { ownDevice } from './access.ts'
import type { Server } from './index.ts'
import type { App } from './subject.ts'

/** By device: with what the hub signs in at the server. A new one ends the one before. */
export const records = () => ({ brokerPasswords: new Map<number, string>() })

/** Whether a hub comes with the password that its present owner has brought it. */
export const hasNewPassword = ({ records, hubs }: Server, hubId: string) => {
  const device = records.devices.find(({ device_id }) => device_id === hubId)
  const password = device && records.brokerPasswords.get(device.id)
  return password !== undefined && hubs.get(hubId)?.network.brokerPassword === password
}

export function requests(app: App, server: Server) {
  app.post('/devices/:device/broker-credentials/', c => {
    const device = ownDevice(server, c.var.account, c.req.param('device'))
    const password = randomBytes(24).toString('base64url')
    server.records.brokerPasswords.set(device.id, password)
    return c.json({ password })
  })
}
