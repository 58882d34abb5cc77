import { pause } from '@/lib/pause'
import { safely } from '@/lib/safely'
import { PRE_WRITE_TIMEOUT_MS } from '@/protocol/actuator-guard'
import type { VerdictCode } from '@/protocol/verdicts'
import { openLock } from '../connect/connections'
import { isLinkToBlame, isRetryableLinkError, markConservativePhone } from '../connect/conservative-phone'
import { ProximityError } from '../radio/proximity-error'
import { suspendScan } from '../radio/scan-slot'
import { withTimeout } from '../radio/with-timeout'
import { presignInFlight } from '../warm/presign'
import { borrowWarm, type WarmLoan } from '../warm/warm-link'
import { awaitWarmUp } from '../warm/warm-up'
import { type BleUnlockOptions, CANCELLED, UnlockCall } from './unlock-call'
import { unlockRound } from './unlock-round'
import { forgetVerdict } from './unlock-write'
import { beginUnlocking, isUnlocking } from './unlocking'

/**
 * Sends a hub one signed command and answers its verdict: "accepted", or one of `softCodes`. Every failure is a
 * `ProximityError` whose `delivery` says whether the door may have moved.
 */
export async function bleUnlock(hubId: string, options: BleUnlockOptions): Promise<VerdictCode> {
  forgetVerdict()
  if (options.signal?.aborted) throw new ProximityError('cancelled', CANCELLED)
  if (isUnlocking(hubId)) throw new ProximityError('failed', 'previous connection still settling')

  const call = new UnlockCall(options)
  const endUnlocking = beginUnlocking(hubId)
  const unlock = bleUnlockInner(hubId, call).finally(endUnlocking)
  try {
    return await Promise.race([unlock, call.givenUp])
  } catch (error) {
    if (error instanceof ProximityError) error.verdict = call.verdict
    throw error
  } finally {
    call.finish()
  }
}

async function bleUnlockInner(hubId: string, call: UnlockCall): Promise<VerdictCode> {
  const start = performance.now()
  const warming = awaitWarmUp(hubId)
  if (warming) {
    call.tell('connecting')
    await withTimeout(warming, 'warm-up', PRE_WRITE_TIMEOUT_MS)
  }
  const signing = presignInFlight(hubId)
  if (signing) {
    call.tell('verifying')
    await withTimeout(signing, 'pre-sign')
  }
  const loan = await borrowWarm(hubId)
  let resumeScan = loan ? undefined : suspendScan()

  async function attempt(borrowed?: WarmLoan, conservative?: boolean) {
    const opening = performance.now()
    const device =
      borrowed?.device ??
      (await openLock(hubId, call.tell, { conservative, waitForOthers: true, signal: call.signal }))
    const connectMs = borrowed ? 0 : performance.now() - opening
    const verdict = await unlockRound(device, hubId, call, borrowed)
    emitTiming(call, borrowed !== undefined, connectMs, performance.now() - start)
    return verdict
  }

  try {
    try {
      return await attempt(loan)
    } catch (error) {
      if (!isRetryableLinkError(error) || call.hasWritten || !call.isLive || call.isLongAgo()) throw error
      resumeScan ??= suspendScan()
      const conservative = isLinkToBlame(error) || undefined
      if (conservative) markConservativePhone()
      await pause(RETRY_PAUSE_MS)
      if (!call.isLive || call.isLongAgo()) throw error
      call.tell('connecting')
      return await attempt(undefined, conservative)
    }
  } finally {
    resumeScan?.()
  }
}

const RETRY_PAUSE_MS = 500

function emitTiming(
  { isLive, options, timing }: UnlockCall,
  warm: boolean,
  connectMs: number,
  totalMs: number,
) {
  if (!isLive || !timing) return
  const verifyMs = Math.max(0, timing.writeMs - timing.resultMs)
  safely(() => options.onTiming?.({ ...timing, warm, connectMs, verifyMs, totalMs }))
}
