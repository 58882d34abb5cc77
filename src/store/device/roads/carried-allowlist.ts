import { ensureKeyRegistered } from '@/core/keys/unlock-key'
import { bytesToBase64 } from '@/lib/bytes'
import { waitWithin } from '@/lib/wait-within'
import { type Allowlist, scopedBlobContainsKey } from '@/protocol/allowlist'
import { ALLOWLIST_V3_FW } from '@/protocol/firmware'
import { RESULT_UNKNOWN_KEY, type VerdictCode } from '@/protocol/verdicts'
import { allowlistFetch, cachedAllowlist, fetchAllowlist } from '../hubs/allowlists'
import { mayLack } from '../hubs/hub-tables'
import { type Attempt, firmwareOf, isSignedIn } from './ble-attempt'
import { showWaiting } from './phase'

const LIST_WAIT_MS = 2500
const REPAIR_MS = 3000

/** The hub's key list, when the hub may lack it. */
export async function listToCarry(attempt: Attempt): Promise<Allowlist | undefined> {
  const { store, module, hub, statusKey } = attempt
  let list = cachedAllowlist(module.id)
  if (list) {
    // Keeps the list fresh for the next time. Not now: the door comes first.
    setTimeout(() => isSignedIn(attempt) && fetchAllowlist(store, module), 0)
  } else {
    const fetched = waitWithin(fetchAllowlist(store, module), LIST_WAIT_MS)
    const result = await showWaiting(store, statusKey, fetched)
    list = (result.completed ? result.value : undefined) ?? cachedAllowlist(module.id)
  }
  return list && mayLack(hub, firmwareOf(attempt), list) ? list : undefined
}

/** The hub didn't find the phone's key: a list that surely has it, if one can be had in time. */
export async function repairedList(attempt: Attempt, verdict: VerdictCode): Promise<Allowlist | undefined> {
  const { store, module } = attempt
  if (verdict !== RESULT_UNKNOWN_KEY || !isSignedIn(attempt)) return undefined
  const end = Date.now() + REPAIR_MS
  async function untilThen<T>(work: Promise<T>): Promise<T | undefined> {
    const result = await waitWithin(work, end - Date.now())
    return result.completed && isSignedIn(attempt) ? result.value : undefined
  }

  const keyHash = await untilThen(ensureKeyRegistered())
  if (!keyHash) return undefined
  const isUsable = (list: Allowlist | undefined) =>
    list !== undefined &&
    (firmwareOf(attempt) < ALLOWLIST_V3_FW ||
      (list.blobV3 !== undefined && scopedBlobContainsKey(bytesToBase64(list.blobV3), keyHash)))

  const pending = allowlistFetch(module.id)
  const known = pending && (await untilThen(pending))
  if (isUsable(known)) return known
  const fresh = await untilThen(fetchAllowlist(store, module))
  return isUsable(fresh) ? fresh : undefined
}
