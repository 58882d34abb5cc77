import type { EndpointAction } from '@/protocol/commands'
import { deviceToModule } from './device-mapping'
import type { DeviceRecord, EndpointRecord, OwnerRecord } from './device-record'
import type { Module } from './module'

const ME = 1

/** For tests: the signed-in owner's hub, made from what the server sends. Name only what the case is about. */
export function testHub(sent: Partial<DeviceRecord> = {}, grant: Partial<OwnerRecord> = {}): Module {
  const mine = { user: { id: ME }, role: 'owner', can_manage_settings: true, ...grant }
  const device = { id: 4, device_id: 'A1B2C3D4', name: 'Hub', allowlist_version: 1, owners: [mine], ...sent }
  return deviceToModule(device, { currentUserId: ME })
}

export function testDoor(
  id: number,
  kind: EndpointRecord['kind'],
  action: EndpointAction,
  sent: Partial<EndpointRecord> = {},
): EndpointRecord {
  return { id, kind, action, order: id, ...sent }
}
