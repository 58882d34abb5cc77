import { worldTime } from '../clock.ts'
import { grantOf, isActive, mayInvite, mayManage } from './access.ts'
import { type Account, personOf } from './accounts.ts'
import { autoCloseRecord } from './auto-close.ts'
import type { Device, Endpoint, Grant } from './devices.ts'
import { doorOf } from './doors.ts'
import type { Server } from './index.ts'
import { keypadTable } from './keypad-records.ts'
import { hoursTable, keyList } from './lists.ts'

const iso = (at: number | null | undefined) => (at ? new Date(at).toISOString() : null)

/** A hub as it is listed for somebody with access to it. */
export function deviceRecord(server: Server, account: Account, device: Device) {
  const { grants, ...fields } = device
  const mine = grantOf(device, account)!
  const hub = server.hubs.get(device.device_id)
  const heartbeat = iso(hub?.network.heartbeatAt)
  const door = doorOf(server, device)
  return {
    ...fields,
    // A hub that never named its firmware has no number here.
    ble_fw_version: device.ble_fw_version || undefined,
    device_type: 'hub',
    serial_number: `ZH-${device.device_id.toUpperCase()}`,
    hardware_version: '2',
    firmware_version: String(device.ble_fw_version),
    endpoints: device.endpoints.map(endpoint => endpointRecord(server, account, device, endpoint)),
    owners: grants.map(grant => ({
      ...ownerRecord(server, grant),
      can_manage: mayManage(device, account, grant),
    })),
    my_can_invite: mayInvite(server, device, account),
    my_alarm_outside_hours: mine.alarm_outside_hours,
    allowlist_version: keyList(server, device).version,
    hours_version: hoursTable(server, device).version,
    keypad_table_version: keypadTable(server, device)?.version ?? null,
    last_seen: heartbeat,
    last_heartbeat: heartbeat,
    ...(door && hub?.isOnline && sensorTimes(hub.sensor, heartbeat)),
    door,
  }
}

export function endpointRecord(server: Server, account: Account, device: Device, endpoint: Endpoint) {
  const { rf, ...config } = endpoint.config
  const opensCar = grantOf(device, account)?.can_control_door !== false
  return {
    ...endpoint,
    // Whoever reads a car's radio codes can open it with a remote of their own.
    config: opensCar ? endpoint.config : config,
    auto_close: autoCloseRecord(server, account, device, endpoint),
  }
}

const sensorTimes = (
  door: { heardAgeMs: number; state: { sensorFirmware: number } },
  checkedAt: string | null,
) => ({
  sensor_last_heard_at: iso(worldTime() - door.heardAgeMs),
  sensor_checked_at: checkedAt,
  sensor_fw_version: door.state.sensorFirmware,
})

function person(server: Server, id: number | null) {
  const account = server.records.accounts.find(candidate => candidate.id === id)
  return account ? personOf(account) : null
}

function ownerRecord(server: Server, grant: Grant) {
  const { account, hours, isInherited, ...fields } = grant
  return {
    ...fields,
    user: person(server, account),
    granted_by: person(server, grant.granted_by),
    is_active_now: isActive(grant),
    ...(hours && { hours }),
  }
}
