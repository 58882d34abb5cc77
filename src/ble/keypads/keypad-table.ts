import type { KeypadTable } from '@/core/api/keypads'
import { base64ToBytes } from '@/lib/bytes'
import type { BleDevice } from '@/platform'
import { type LockKeypadStatus, parseInfoKeypad } from '@/protocol/info-text'
import { KEYPAD_TABLE_CHUNK_TAG } from '@/protocol/tables'
import { writeAllowChunks } from '../tables/table-writes'
import { readAndTellInfo } from '../warm/hub-report'

/** Brings a hub its keypad table. Answers what it says of its keypads afterwards. */
export async function writeKeypadTable(
  device: BleDevice,
  hubId: string,
  { blob }: KeypadTable,
): Promise<LockKeypadStatus | undefined> {
  await writeAllowChunks(device, base64ToBytes(blob), KEYPAD_TABLE_CHUNK_TAG, 'write keypad table')
  return parseInfoKeypad(await readAndTellInfo(device, hubId))
}
