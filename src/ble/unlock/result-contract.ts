import { canUseScopedFirmware, needsAppUpdateForFirmware } from '@/core/update-policy/scoped-firmware'
import type { BleDevice } from '@/platform'
import { MAIN_RELAY_ACTION } from '@/protocol/commands'
import { INFO_UUID, RSLT_UUID } from '@/protocol/gatt'
import { parseInfoFwVersion } from '@/protocol/info-text'
import { hubCharacteristics } from '../connect/gatt-steps'
import { type KnownFailure, ProximityError } from '../radio/proximity-error'
import { refreshInfo, reportFw } from '../warm/hub-report'
import { warmLinkOver } from '../warm/warm-link'
import { rejected } from './unlock-call'

export interface ResultContract {
  /** A "legacy" hub gives no verdicts, and opens its main relay only. */
  policy: 'required' | 'legacy'
  /** The info text, when it was read to find out. */
  info?: string
}

/** Finds out whether the hub can say what became of a command. */
export async function unlockResultContract(device: BleDevice, hubId: string): Promise<ResultContract> {
  const offered = await hubCharacteristics(device)
  const find = (uuid: string) => offered.find(found => found.uuid.toLowerCase() === uuid)
  const result = find(RSLT_UUID)
  const hasInfo = find(INFO_UUID) !== undefined

  if (result) {
    if (!result.isReadable) throw new ProximityError('failed', 'RSLT characteristic is not readable')
    if (canUseScopedFirmware() || !hasInfo) return { policy: 'required' }
    const info = await refreshInfo(device)
    reportFw(hubId, info)
    if (needsAppUpdateForFirmware(parseInfoFwVersion(info))) {
      throw new ProximityError('failed', 'app-update-required' satisfies KnownFailure)
    }
    return { policy: 'required', info }
  }

  if (!hasInfo) return { policy: 'legacy' }
  const known = warmLinkOver(device)?.infoText
  const info = known ?? (await refreshInfo(device))
  reportFw(hubId, info, false, known === undefined)
  // Only the first firmware names no number; any later one gives verdicts, so this listing can't be right.
  if (/(^|\|)f\d+(\||$)/.test(info)) {
    throw new ProximityError('failed', 'RSLT characteristic missing on modern firmware')
  }
  return { policy: 'legacy', info }
}

/** The command in the form that the hub takes; a legacy hub opens its main relay without one. */
export function commandForContract({ policy }: ResultContract, cmd?: Uint8Array): Uint8Array | undefined {
  if (policy === 'required' || !cmd) return cmd
  if (cmd[0] === MAIN_RELAY_ACTION) return undefined
  throw rejected('rejected-proto')
}
