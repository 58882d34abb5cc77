import { type KeypadTable, keypadsAPI } from '@/core/api/keypads'
import { unlockingAPI } from '@/core/api/unlocking'
import { base64ToBytes } from '@/lib/bytes'
import type { BleDevice } from '@/platform'
import { KEYPAD_TABLE_CHUNK_TAG, type LockKeypadStatus, parseInfoKeypad } from '@/protocol/lock-protocol'
import { forgetCmdCursor } from '../reports/command-cursor'
import { pushAllowlistIfNewer } from '../tables/allowlist-sync'
import { requestHoursTable, toAllowlist, withHours } from '../tables/server-tables'
import { writeAllowChunks } from '../tables/table-writes'
import { refreshInfo, reportFw } from '../warm/hub-report'
import { withHub } from '../warm/with-hub'

/**
 * Brings a hub its key list as the server has it now, for a sealed keypad the table of its codes too, all over one
 * connection. Answers whether the hub holds them then.
 */
export async function pushLockAllowlist(
  deviceId: number,
  hubId: string,
  withKeypadTable = false,
): Promise<boolean> {
  forgetCmdCursor(hubId)
  const fetchedTable = withKeypadTable ? keypadsAPI.table(deviceId) : undefined
  // The list goes out first, also when there is no table to be had.
  fetchedTable?.catch(() => {})
  const [{ data }, hours] = await Promise.all([
    unlockingAPI.getAllowlist(deviceId),
    requestHoursTable(deviceId),
  ])
  // With the list alone, people could open outside their hours.
  const list = withHours(toAllowlist(data), hours, undefined, 1)

  const isHeld = await withHub(hubId, async device => {
    const hasList = await pushAllowlistIfNewer(device, list, hubId, { acceptCurrent: true })
    const hasTable = !fetchedTable || (await bringTable(device, hubId, await fetchedTable))
    return hasList && hasTable
  })
  return isHeld === true
}

async function bringTable(device: BleDevice, hubId: string, table: KeypadTable): Promise<boolean> {
  let status = parseInfoKeypad(await readInfo(device, hubId))
  if (status && isTableDue(status, table.version)) status = await writeKeypadTable(device, hubId, table)
  return status !== undefined && status.tableVersion >= table.version
}

/** A hub takes its time from the table, too. */
const isTableDue = ({ tableVersion, clockSet }: LockKeypadStatus, version: number) =>
  tableVersion < version || !clockSet

/** Answers what the hub says of its keypads afterwards. */
async function writeKeypadTable(device: BleDevice, hubId: string, { blob }: KeypadTable) {
  await writeAllowChunks(device, base64ToBytes(blob), KEYPAD_TABLE_CHUNK_TAG, 'write keypad table')
  return parseInfoKeypad(await readInfo(device, hubId))
}

async function readInfo(device: BleDevice, hubId: string): Promise<string> {
  const info = await refreshInfo(device)
  reportFw(hubId, info)
  return info
}
