import { serverNowMs } from '@/core/session/server-clock'
import { bytesToBase64 } from '@/lib/bytes'
import type { BleDevice } from '@/platform'
import { type HoursTable, hoursWriteDue } from '@/protocol/allowlist'
import { BLE_HOURS_MIN_FW } from '@/protocol/firmware'
import { ALLOW_UUID, SVC_UUID } from '@/protocol/gatt'
import { parseInfoFwVersion, parseInfoHours } from '@/protocol/info-text'
import { ALLOW_CHUNK_HDR, HOURS_TABLE_CHUNK_TAG, OTA_MAX_CHUNK, planAllowlistChunks } from '@/protocol/tables'
import { isInUse } from '../connect/connections'
import { mtuAtLeast } from '../connect/gatt-steps'
import { ProximityError } from '../radio/proximity-error'
import { withTimeout } from '../radio/with-timeout'
import { refreshInfo } from '../warm/hub-report'

/** Writes to the one characteristic that takes all of a hub's tables. Whoever closes the link stops the writing. */
export async function writeTable(device: BleDevice, value: Uint8Array, step: string): Promise<void> {
  if (!isInUse(device)) throw new ProximityError('failed', `${step} stopped`)
  await withTimeout(device.write(SVC_UUID, ALLOW_UUID, bytesToBase64(value), true), step)
}

/** Writes a table in as few pieces as the link allows. */
export async function writeAllowChunks(
  device: BleDevice,
  table: Uint8Array,
  tag: number,
  step: string,
): Promise<void> {
  await mtuAtLeast(device, Math.min(OTA_MAX_CHUNK, table.length + ALLOW_CHUNK_HDR) + 3)
  for (const chunk of planAllowlistChunks(table, device.mtu, tag)) await writeTable(device, chunk, step)
}

/**
 * Brings the hub the hours table when it needs it. False while the hub lacks the one that belongs to its key list:
 * with the list alone, people could open outside their hours.
 */
export async function writeHoursTable(
  device: BleDevice,
  table: HoursTable | undefined,
  info: string,
  required = 0,
): Promise<boolean> {
  const firmware = parseInfoFwVersion(info)
  const needed = Math.max(table?.version ?? 0, required)
  /** Nothing can be told from a hub that states no hours at all. */
  const isEnough = (text: string) => (parseInfoHours(text)?.version ?? needed) >= needed
  if (!table || !hoursWriteDue(firmware, table, parseInfoHours(info), serverNowMs())) {
    return firmware < BLE_HOURS_MIN_FW || isEnough(info)
  }
  try {
    await writeAllowChunks(device, table.blob, HOURS_TABLE_CHUNK_TAG, 'write hours table')
    return isEnough(await refreshInfo(device))
  } catch {
    return false
  }
}
