import { bytesToBase64 } from '@/lib/bytes'
import type { BleDevice } from '@/platform'
import { type DoorReading, parseDoorValue } from '@/protocol/door-value'
import { DOOR_UUID, NONCE_UUID } from '@/protocol/gatt'
import { parseInfoDoor, parseInfoVersion } from '@/protocol/info-text'
import { buildUnlockPayload, messageToSign } from '@/protocol/unlock-payload'
import {
  BLE_RESULT_SENSOR_RADIO_REBOOT,
  BLE_RESULT_SENSOR_SEARCHING,
  BLE_RESULT_UNPAIR_PENDING,
  RESULT_ACCEPTED,
  RESULT_BUSY,
  RESULT_HOURS_NO_CLOCK,
  RESULT_OUTSIDE_HOURS,
  RESULT_REFUSED,
  RESULT_REJECTED,
  RESULT_TRY_AGAIN,
  RESULT_UNAUTHENTICATED,
  RESULT_UNKNOWN_KEY,
  type VerdictCode,
} from '@/protocol/verdicts'
import { disconnectDevice } from '../connect/connections'
import { readBytes } from '../connect/gatt-steps'
import { type KnownFailure, ProximityError, stepFailed } from '../radio/proximity-error'
import { withTimeout } from '../radio/with-timeout'
import { pushAllowlistIfNewer } from '../tables/allowlist-sync'
import { refreshInfo } from '../warm/hub-report'
import { takePresigned } from '../warm/presign'
import { isWarm, returnWarm, type WarmLoan } from '../warm/warm-link'
import { adoptWarm } from '../warm/warm-up'
import { commandForContract, unlockResultContract } from './result-contract'
import { rejected, type Signer, type UnlockCall } from './unlock-call'
import { writeUnlockPayload } from './unlock-write'

/** Opens the door over one connection, and keeps or closes that connection. Answers the verdict that means success. */
export async function unlockRound(
  device: BleDevice,
  hubId: string,
  call: UnlockCall,
  loan?: WarmLoan,
): Promise<VerdictCode> {
  // Nobody waits for the disconnection: the person wants to know, and the next one to connect looks whether it is over.
  function endLink(keep: boolean) {
    if (loan) returnWarm(loan, keep)
    else if (!keep || !adoptWarm(hubId, device)) disconnectDevice(device).catch(() => {})
  }
  let isAccepted = false
  call.closeLink = () => endLink(false)
  try {
    if (!call.isLive) throw rejected('rejected-auth')
    const verdict = await exchange(device, hubId, call, loan)
    isAccepted = true
    return verdict
  } catch (error) {
    throw error instanceof ProximityError ? error : stepFailed('gatt', error)
  } finally {
    call.closeLink = undefined
    endLink(isAccepted && call.keepsLink)
  }
}

async function exchange(
  device: BleDevice,
  hubId: string,
  call: UnlockCall,
  loan?: WarmLoan,
): Promise<VerdictCode> {
  const { options } = call
  // With a command signed ahead nothing comes before the write, not even a change on the screen.
  if (!loan?.warm.presigned) call.tell('verifying')
  const contract = await unlockResultContract(device, hubId)
  const cmd = commandForContract(contract, options.cmd)
  const { allowlist } = options
  const isDoorFirst = call.hasCarriedList
  if (allowlist && !isDoorFirst) {
    call.hasCarriedList = true
    const info = contract.info ?? loan?.warm.infoText
    await pushAllowlistIfNewer(device, allowlist, hubId, { info })
  }

  if (options.onDoor) options.onDoor(await readDoor(device))

  const write = (payload: string) => writeUnlockPayload(device, payload, contract.policy, call)
  async function attemptUnlock({ publicKeyRaw, sign }: Signer) {
    const nonce = await readBytes(device, NONCE_UUID)
    const sig = await withTimeout(sign(messageToSign(nonce, cmd)), 'sign' satisfies KnownFailure)
    return write(bytesToBase64(buildUnlockPayload(publicKeyRaw, sig, cmd)))
  }

  const presigned = loan && isWarm(loan.warm) && takePresigned(hubId, options.publicKeyRaw, cmd)
  let verdict = await (presigned ? write(presigned.payload) : attemptUnlock(options))
  // Each of these verdicts says that nothing moved, and gives the command one more chance.
  if (allowlist && isDoorFirst && MAY_NEED_LIST.has(verdict)) {
    await pushAllowlistIfNewer(device, allowlist, hubId)
    verdict = await attemptUnlock(options)
  }
  // First the nonce: with one that is used up, the hub doesn't even look at the key.
  if (verdict === RESULT_TRY_AGAIN || verdict === RESULT_UNAUTHENTICATED) {
    verdict = await attemptUnlock(options)
  }
  if (verdict === RESULT_UNKNOWN_KEY) {
    verdict = await attemptUnlock(await repairKey(device, hubId, call))
  }
  return successOf(verdict, call)
}

/** With its list the hub may answer otherwise: it may not know yet who may open when, or the time. */
const MAY_NEED_LIST = new Set<VerdictCode>([
  RESULT_UNKNOWN_KEY,
  RESULT_REJECTED,
  RESULT_REFUSED,
  RESULT_OUTSIDE_HOURS,
  RESULT_HOURS_NO_CLOCK,
])

/** Older firmware tells of its door in the info text only. */
const readDoor = (device: BleDevice): Promise<DoorReading> =>
  readBytes(device, DOOR_UUID).then(parseDoorValue, async () => ({
    open: parseInfoDoor(await refreshInfo(device)) ?? null,
  }))

/** The hub doesn't know the account's key: brings it a list that has the key. Answers who signs from now on. */
async function repairKey(device: BleDevice, hubId: string, { options }: UnlockCall): Promise<Signer> {
  // The list that the hub had when it refused is of no use; the server may bring it a newer one before we do.
  const mustExceed = await refreshInfo(device).then(parseInfoVersion, () => Number.MAX_SAFE_INTEGER)
  const freshList = async () => options.refreshAllowlist?.(RESULT_UNKNOWN_KEY)
  const list = await withTimeout(freshList(), 'credential repair').catch(() => undefined)
  if (!list || !(await pushAllowlistIfNewer(device, list, hubId, { acceptCurrent: true, mustExceed }))) {
    throw rejected('rejected-auth')
  }
  if (!options.refreshSigner) return options
  return withTimeout(options.refreshSigner(), 'signer repair' satisfies KnownFailure)
}

type Refusal = Exclude<VerdictCode, typeof RESULT_ACCEPTED | typeof RESULT_BUSY>

const REFUSALS: Record<Refusal, KnownFailure> = {
  [RESULT_UNKNOWN_KEY]: 'rejected-auth',
  [RESULT_REJECTED]: 'rejected-proto',
  [RESULT_TRY_AGAIN]: 'rejected-proto',
  [RESULT_UNAUTHENTICATED]: 'rejected-auth',
  [RESULT_REFUSED]: 'rejected-proto',
  [RESULT_OUTSIDE_HOURS]: 'rejected-hours',
  [RESULT_HOURS_NO_CLOCK]: 'rejected-hours-clock',
  [BLE_RESULT_SENSOR_SEARCHING]: 'rejected-proto',
  [BLE_RESULT_SENSOR_RADIO_REBOOT]: 'rejected-proto',
  [BLE_RESULT_UNPAIR_PENDING]: 'rejected-proto',
}

function successOf(verdict: VerdictCode, { options }: UnlockCall): VerdictCode {
  if (verdict === RESULT_BUSY) throw new ProximityError('failed', 'actuator-busy', undefined, 'busy')
  if (verdict === RESULT_ACCEPTED || options.softCodes?.includes(verdict)) return verdict
  throw rejected(REFUSALS[verdict])
}
