import type { HoursRange } from '@/model/access-hours/types'
import type { VerdictCode } from '@/protocol/verdicts'
import { client, isPrompt, type RequestLimits } from '../session/http-client'
import { noteServerTime } from '../session/server-clock'
import { listOf } from './list-of'

export interface KeyRegistration {
  /** Lower-case hexadecimal. */
  public_key: string
  label?: string
  credential_version: number
}

/** A registered unlock key: one phone of the account. */
export interface PhoneKey {
  /** Under which hubs list the key: 32 hexadecimal digits. */
  key_hash: string
  public_key: string
  label: string
  created_at: string
}

/** The keys that a hub accepts, in up to three formats; blobs are Base64. */
export interface AllowlistRecord {
  version: number
  /** For the oldest hubs. Without it, if only as an empty text, phones take none of the others. */
  blob: string
  blob_v2?: string
  blob_v3?: string
  hours_required?: number | null
  hours_blob?: string
  hours_version?: number
  hours_issued_at?: number
}

export interface HoursTableRecord {
  version: number
  /** Base64. */
  blob: string
  /** The moment of the answer, in Unix seconds: a hub without network sets its clock by it. */
  issued_at: number
}

export interface ControlAnswer {
  /** "ok" once the hub has obeyed. Whatever else comes without a verdict reads as a refusal. */
  status?: string
  /** The hub's verdict. */
  result?: VerdictCode
  /** The hub has just got a newer key list: the command is worth another try. */
  allowlist_updated?: boolean
  /** The server's key list has the key, which the hub still lacks. */
  allowlist_cloud?: boolean
}

/** What the body of a refused control request may hold. */
export interface ControlRefusal {
  /** "outside_hours" with 403, and the door's `hours`. Any other 403 tells people that they may not open the door. */
  detail?: string
  hours?: HoursRange[]
  error?: string
  /** "app_update_required" with 426, or "command_not_delivered". */
  code?: string
}

export interface UnlockFailureBody {
  reason: string
  method: string
  at: string
  client_event_id: string
  target?: 'garage'
  endpoint?: number
  lock?: true
  stage?: string
  delivery?: string
  issue?: string
  error?: string
  result?: number
  duration_ms?: number
  rssi?: number
}

/** Keys, key lists and what happens when a door is asked to open. */
export const unlockingAPI = {
  /** Registers under the given access token, so that the key can't land on an account that signed in meanwhile. */
  registerKey: (body: KeyRegistration, token?: string | null) =>
    client.post<{ credential_version?: number; key_hash?: string }>('/devices/register_key/', body, {
      headers: token ? { Authorization: `Bearer ${token}` } : {},
      _skipAccountAuthRetry: true,
    }),
  listKeys: () => client.get('/devices/keys/').then(listOf<PhoneKey>),
  revokeKey: (keyHash: string) => client.delete(`/devices/keys/${keyHash}/`),
  getAllowlist: (deviceId: number) => client.get<AllowlistRecord>(`/devices/${deviceId}/allowlist/`),
  async getHoursTable(deviceId: number): Promise<HoursTableRecord> {
    const answer = await client.get<HoursTableRecord>(`/devices/${deviceId}/hours_table/`)
    if (isPrompt(answer)) noteServerTime(answer.data.issued_at * 1000)
    return answer.data
  },
  /** Hexadecimal. A hub that is offline has none: 409. */
  getNonce: (deviceId: number, limits: RequestLimits = {}) =>
    client.get<{ nonce: string }>(`/devices/${deviceId}/nonce/`, limits),
  /** The blob is hexadecimal. A retry asks the server to bring the hub's key list up to date first. */
  remoteUnlock: (deviceId: number, blob: string, retry = false) =>
    client.post<ControlAnswer>(
      `/devices/${deviceId}/control/`,
      { action: 'unlock', parameters: { blob } },
      { headers: retry ? { 'X-Unlock-Retry': 'allowlist' } : {} },
    ),
  logBleUnlock: (
    deviceId: number,
    at?: number,
    garage?: boolean,
    endpoint?: number,
    client_event_id?: string,
    backfill?: boolean,
    lock?: boolean,
    action?: number,
  ) =>
    client.post(`/devices/${deviceId}/ble_event/`, {
      at: at === undefined ? undefined : new Date(at).toISOString(),
      target: garage ? 'garage' : undefined,
      lock: lock || undefined,
      action,
      endpoint,
      client_event_id: client_event_id || undefined,
      backfill,
    }),
  logUnlockFailure: (deviceId: number, body: UnlockFailureBody) =>
    client.post(`/devices/${deviceId}/unlock-failed/`, body),
}

/** Tells whether the door moved after an unlock that is already in the log. */
export const confirmBleUnlock = (
  deviceId: number,
  client_event_id: string,
  door_confirmed: boolean,
  ms?: number,
) => client.post(`/devices/${deviceId}/ble_event/confirm/`, { client_event_id, door_confirmed, ms })
