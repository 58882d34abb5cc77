import { httpStatusOf } from '@/lib/http-failure'
import { client } from '../session/http-client'
import { inServerTime } from '../session/server-clock'

export interface DoorReport {
  open: boolean
  read_age_ms: number
  live_change: boolean
  queued?: boolean
}

const ignore = () => {}

/** Answers whether the server has heard. Never fails: the hub states its versions again. */
export async function reportDeviceFwVersion(
  deviceId: number,
  version: number,
  allowlist_version = 0,
  boot?: string,
  uptime = 0,
  allowlist_format?: number | null,
  keypad_table_version?: number | null,
): Promise<boolean> {
  const body = {
    version,
    allowlist_version,
    allowlist_format: allowlist_format ?? undefined,
    keypad_table_version: keypad_table_version ?? undefined,
    ...(boot ? { boot, uptime } : {}),
  }
  return client.post(`/devices/${deviceId}/fw-version/`, body).then(
    () => true,
    () => false,
  )
}

export function reportSensorTelemetry(deviceId: number, body: object): void {
  client.post(`/devices/${deviceId}/sensor-report/`, body).catch(ignore)
}

/** Gives the answer's status, 0 without an answer, so that the caller can keep a report that did not arrive. */
export async function reportDoor(deviceId: number, body: DoorReport): Promise<number> {
  try {
    return (await client.post(`/devices/${deviceId}/door-report/`, body)).status
  } catch (error) {
    return httpStatusOf(error) ?? 0
  }
}

/** How far the hub's command counter has come, for the server to find opens that no phone reported. */
export async function postCmdCursor(
  deviceId: number,
  boot: number,
  cmd: number,
  age_ms: number,
  own_unlogged: number,
  at?: number,
): Promise<{ keypad?: unknown }> {
  const body = {
    boot,
    cmd,
    age_ms,
    own_unlogged,
    at: at === undefined ? undefined : new Date(inServerTime(at)).toISOString(),
  }
  return (await client.post(`/devices/${deviceId}/cmd_cursor/`, body)).data
}
