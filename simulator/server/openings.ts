import { worldTime, worldTimeIso } from '../clock.ts'
import { type Account, nameOf } from './accounts.ts'
import type { Device } from './devices.ts'
import { type Event, logEvent } from './events.ts'
import type { Server } from './index.ts'
import { notify } from './push.ts'

/** What a phone without network reports later is no news: the owners would think that somebody comes now. */
const NEWS_MS = 3_600_000

interface Opening {
  method: 'remote' | 'ble'
  /** The command, where it is known. */
  action?: number
  endpoint?: number | null
  target?: unknown
  created_at?: string
}

/** Somebody has sent a door a command that the hub accepted: the log has it, and the hub's owners hear of it. */
export function logOpening(
  server: Server,
  actor: Account,
  device: Device,
  { method, action, endpoint = null, target = 'door', created_at = worldTimeIso() }: Opening,
): Event {
  const door = device.endpoints.find(({ id }) => id === endpoint)
  const button = door?.buttons.find(button => button.action === action)?.role
  const owners = device.grants.filter(({ role }) => role === 'owner').map(({ account }) => account)
  const others = owners.filter(id => id !== actor.id)
  if (worldTime() - Date.parse(created_at) < NEWS_MS)
    notify(server, others, 'unlock', {
      title: door?.label || device.name,
      body: `${nameOf(actor)} used it.`,
      data: { kind: 'unlock', deviceId: device.id },
    })
  return logEvent(server, actor, {
    event_type: 'door_unlock',
    event_data: { method, target, ...(button && { button }) },
    device: device.id,
    endpoint,
    created_at,
  })
}
