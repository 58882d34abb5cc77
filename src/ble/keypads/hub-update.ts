import { hubsAPI } from '@/core/api/hubs'
import { type KeypadTable, keypadsAPI } from '@/core/api/keypads'
import { reportDeviceFwVersion } from '@/core/api/telemetry'
import { unlockingAPI } from '@/core/api/unlocking'
import { serverNowMs } from '@/core/session/server-clock'
import type { TextKey } from '@/i18n/dictionaries/dictionary'
import { waitWithin } from '@/lib/wait-within'
import { isCloudOnline } from '@/model/records/heartbeat'
import type { BleDevice } from '@/platform'
import { BLE_KEYPAD_TABLE_MIN_FW } from '@/protocol/firmware'
import {
  type LockKeypadStatus,
  parseInfoFwVersion,
  parseInfoKeypad,
  parseInfoVersion,
} from '@/protocol/info-text'
import { isTableDue } from '@/protocol/keypad-log'
import { forgetCmdCursor } from '../reports/command-cursor'
import { pushAllowlistIfNewer } from '../tables/allowlist-sync'
import { requestHoursTable, toAllowlist, withHours } from '../tables/server-tables'
import { readAndTellInfo } from '../warm/hub-report'
import { type WithHubOptions, withHub } from '../warm/with-hub'
import { keypadBleErrorKey } from './error-key'
import { writeKeypadTable } from './keypad-table'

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
  let status = parseInfoKeypad(await readAndTellInfo(device, hubId))
  if (status && isTableDue(status, table.version)) status = await writeKeypadTable(device, hubId, table)
  return status !== undefined && status.tableVersion >= table.version
}

/** Whether a hub has taken what the server has for it. One that is online hears of it without any phone. */
export type HubReach = boolean | 'online'

/** A phone beside the hub seldom needs longer. */
const PUSH_MS = 5000

/** Waits while this phone brings a hub something, but not for long where the hub is online. */
export async function orOnline(deviceId: number, push: Promise<boolean>): Promise<HubReach> {
  const isOnline = hubsAPI.status(deviceId).then(
    ({ data }) => isCloudOnline(data.last_heartbeat, serverNowMs()),
    () => false,
  )
  const pushed = await waitWithin(push, PUSH_MS).catch(() => undefined)
  if (pushed?.completed && pushed.value) return true
  return (await isOnline) ? 'online' : push
}

/** Ends the pause that a hub makes after several wrong codes. Answers whether it has ended. */
export async function unlockKeypadLock(deviceId: number, hubId: string): Promise<HubReach> {
  await keypadsAPI.unlock(deviceId)
  const push = pushKeypadTable(deviceId, hubId).then(status => status?.lockedOut === false)
  return orOnline(deviceId, push)
}

/** Brings a hub its keypad table as the server has it now. Answers what it says of its keypads once it holds that. */
export async function pushKeypadTable(
  deviceId: number,
  hubId: string,
  options?: WithHubOptions,
): Promise<LockKeypadStatus | undefined> {
  // Fetched first: meanwhile nobody waits for the link.
  const table = await keypadsAPI.table(deviceId)
  const status = await withHub(hubId, device => writeKeypadTable(device, hubId, table), options)
  return status && status.tableVersion >= table.version ? status : undefined
}

/**
 * Whether the hub can check the codes of its keypads, and lets the server know that it can. Answers what to tell the
 * person when not.
 */
export async function checkLockForSealed(deviceId: number, hubId: string): Promise<TextKey | undefined> {
  let info: string | undefined
  try {
    info = await withHub(hubId, device => readAndTellInfo(device, hubId))
  } catch (error) {
    return keypadBleErrorKey(error, 'lock')
  }
  if (!info) return 'keypad.err.lockUnreachable'
  const firmware = parseInfoFwVersion(info)
  if (firmware < BLE_KEYPAD_TABLE_MIN_FW) return 'keypad.needsLockFirmware'
  const table = parseInfoKeypad(info)?.tableVersion
  await reportDeviceFwVersion(deviceId, firmware, parseInfoVersion(info), undefined, 0, undefined, table)
  return undefined
}
