import type { BleDevice } from '@/platform'
import type { Allowlist } from '@/protocol/allowlist'
import { ALLOWLIST_V2_FW, ALLOWLIST_V3_FW, BLE_HOURS_MIN_FW } from '@/protocol/firmware'
import { parseInfoAllowlistFormat, parseInfoFwVersion, parseInfoVersion } from '@/protocol/info-text'
import { ALLOW_CHUNK_TAG, ALLOW_CHUNK_V3_TAG } from '@/protocol/tables'
import { mtuAtLeast } from '../connect/gatt-steps'
import { refreshInfo, reportFw } from '../warm/hub-report'
import { type WithHubOptions, withHub } from '../warm/with-hub'
import { writeAllowChunks, writeHoursTable, writeTable } from './table-writes'

export interface SyncAllowlistOptions extends WithHubOptions {
  /** A hub that holds this list already, or a newer one, counts as success. */
  acceptCurrent?: boolean
}

/** Brings a hub its list of keys. Answers whether the hub took it. */
export async function syncAllowlist(
  hubId: string,
  list: Allowlist,
  { acceptCurrent, ...options }: SyncAllowlistOptions = {},
): Promise<boolean> {
  const push = (device: BleDevice) => pushAllowlistIfNewer(device, list, hubId, { acceptCurrent })
  return (await withHub(hubId, push, options)) ?? false
}

interface PushOptions {
  /** What the hub said of itself a moment ago; read anew when absent. */
  info?: string
  acceptCurrent?: boolean
  /** A list that the hub turns out to hold must be newer than this one to count. */
  mustExceed?: number
}

/** Brings a connected hub its list, and the hours table before it. Answers whether the hub took the list; never fails. */
export const pushAllowlistIfNewer = (
  device: BleDevice,
  list: Allowlist,
  hubId: string,
  options: PushOptions = {},
): Promise<boolean> => push(device, list, hubId, options).catch(() => false)

async function push(
  device: BleDevice,
  list: Allowlist,
  hubId: string,
  { info: known, acceptCurrent = false, mustExceed = -1 }: PushOptions,
): Promise<boolean> {
  const info = known ?? (await refreshInfo(device))
  reportFw(hubId, info, false, known === undefined)
  // The hub may have been updated since its list was fetched.
  const lacksHours = list.hoursUnasked && parseInfoFwVersion(info) >= BLE_HOURS_MIN_FW
  const hasHours = !lacksHours && (await writeHoursTable(device, list.hours, info, list.hoursRequired))

  /** Whether a hub that didn't take the list from us holds it all the same, or a newer one. */
  const isCurrent = (text: string) => {
    const version = parseInfoVersion(text)
    return acceptCurrent && version >= list.version && version > mustExceed && !isFormatStale(text)
  }
  const held = parseInfoVersion(info)
  if (held > list.version || (held === list.version && !isFormatStale(info))) {
    reportFw(hubId, info, true, false)
    return isCurrent(info)
  }
  // Without its hours table a list may only take access away.
  if (!hasHours && list.removesOnlyFrom !== held) return false

  async function readBack() {
    const text = await refreshInfo(device)
    reportFw(hubId, text, true)
    return text
  }
  try {
    if (!(await writeList(device, list, parseInfoFwVersion(info)))) return false
    const text = await readBack()
    return parseInfoVersion(text) === list.version && !isFormatStale(text)
  } catch {
    // The hub may have taken the list although the phone heard of a failure.
    return acceptCurrent && isCurrent(await readBack())
  }
}

/** Newer firmware obeys only a scoped list, so one of another form has to be replaced. */
const isFormatStale = (info: string) =>
  parseInfoFwVersion(info) >= ALLOWLIST_V3_FW && parseInfoAllowlistFormat(info) < 3

/** Writes the list in the form that the firmware takes. False when the server gave none of that form. */
async function writeList(device: BleDevice, { blob, blobV2, blobV3 }: Allowlist, firmware: number) {
  const step = 'write allowlist'
  if (firmware >= ALLOWLIST_V3_FW) {
    if (!blobV3) return false
    await writeAllowChunks(device, blobV3, ALLOW_CHUNK_V3_TAG, step)
  } else if (firmware >= ALLOWLIST_V2_FW && blobV2) {
    await writeAllowChunks(device, blobV2, ALLOW_CHUNK_TAG, step)
  } else {
    await mtuAtLeast(device, blob.length + 3)
    await writeTable(device, blob, step)
  }
  return true
}
