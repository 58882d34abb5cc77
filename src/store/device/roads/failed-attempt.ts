import { type BleIssue, ProximityError } from '@/ble/radio/proximity-error'
import { type BleFailure, describeBleFailure } from '@/ble/reports/ble-failure'
import { noteUnloggedCommand } from '@/ble/reports/command-cursor'
import { hearsServer } from '@/core/keys/unlock-lease'
import { serverTrouble } from '@/core/session/connectivity'
import { serverNowMs } from '@/core/session/server-clock'
import { tr } from '@/i18n/lookup'
import { facts, systemPages } from '@/platform'
import { actuatorGuardMs, OUTCOME_UNKNOWN_GUARD_MS } from '@/protocol/actuator-guard'
import { tellsTime } from '@/protocol/allowlist'
import { isCarAction } from '@/protocol/car-commands'
import type { UnlockOutcome, UnlockResult } from '../base/unlock-types'
import { cachedAllowlist } from '../hubs/allowlists'
import { hubTables, noteLostClock } from '../hubs/hub-tables'
import { hasNetworkOf } from './adaptive-road'
import {
  type Attempt,
  type End,
  isSettingUp,
  refuseOutdatedApp,
  report,
  retryOf,
  type Stop,
  tell,
  toast,
} from './ble-attempt'
import { outsideHoursText } from './command'

/** Android phones below this level need their location switched on to find a hub. */
const MODERN_ANDROID = 31

/** The hub surely did nothing, and is free at once. */
const unmoved = (outcome: UnlockOutcome): End => ({ outcome, guardMs: 0 })

export function stillLoading(attempt: Attempt): UnlockOutcome {
  tell(attempt, tr('common.loading'), { retry: retryOf(attempt) })
  return 'not-sent'
}

/** Why the link was not allowed to write, where it is that what made it fail. */
export const whyHeldBack = ({ stopped }: Attempt, error: unknown) =>
  error instanceof ProximityError && error.delivery === 'rejected' ? stopped : undefined

/** Ends an attempt that must not go on, and tells its person. */
export function stop(attempt: Attempt, reason: Stop): End {
  if (reason === 'other account') return unmoved('rejected')
  if (reason === 'withdrawn') return unmoved('cancelled')
  if (reason === 'loading') return unmoved(stillLoading(attempt))
  if (reason === 'too late' || reason === 'other buttons') {
    report(attempt, { reason: 'connect_failed', error: reason })
    tell(attempt, tr('toast.unlockFailed'), { retry: retryOf(attempt) })
    return unmoved('not-sent')
  }
  tell(attempt, tr(isCarAction(attempt.action) ? 'scope.noDoorAccess' : 'scope.noGarageAccess'), {
    outcome: 'rejected',
  })
  report(attempt, { reason: 'no_access' })
  return unmoved('rejected')
}

/** Ends an attempt that has failed, and tells its person and the server why. */
export async function failure(attempt: Attempt, error: unknown): Promise<End> {
  if (!(error instanceof ProximityError)) return signingFailure(attempt, error)
  const stopped = whyHeldBack(attempt, error)
  if (stopped) return stop(attempt, stopped)
  const { delivery, issue, message, kind, why } = error
  if (why === 'app outdated') return unmoved(refuseOutdatedApp(attempt))
  if (kind === 'cancelled') return unmoved('cancelled')
  if (why === 'no signature') return signingFailure(attempt, error)

  const failed = describeBleFailure(error, facts.apiLevel < MODERN_ANDROID)
  if (why === 'no clock') noteLostClock(attempt.hub)
  report(attempt, { reason: failed.reason, delivery, issue, error: message, result: error.verdict })
  if (delivery === 'busy') {
    toast(attempt, tr('unlock.err.busy'))
    return unmoved('busy-not-enqueued')
  }
  if (delivery === 'unknown') {
    if (!attempt.options.quietUnknown) await tellFailure(attempt, error, failed, 'outcome-unknown')
    return unclear(attempt)
  }
  const outcome = delivery === 'rejected' ? 'rejected' : 'not-sent'
  await tellFailure(attempt, error, failed, outcome)
  return unmoved(outcome)
}

async function tellFailure(
  attempt: Attempt,
  error: ProximityError,
  { messageKey }: BleFailure,
  outcome: UnlockResult['outcome'],
) {
  const { issue, message, kind, why, delivery } = error
  const text = failureText(attempt, error, tr(messageKey))
  const whyNotFromAfar = why === 'not found' ? await troubleFromAfar(attempt) : ''
  const isTechnical = kind === 'failed' && delivery !== 'rejected'
  const mustLookFirst = outcome === 'outcome-unknown' && !mayRepeat(attempt)
  tell(attempt, whyNotFromAfar + text, {
    title: issue === 'bt_off' ? tr('ble.offTitle') : undefined,
    outcome,
    detail: isTechnical ? message : undefined,
    retry: mustLookFirst ? undefined : retryOf(attempt),
    action: bleIssueAction(issue),
  })
}

/** The phone's own key failed, or its owner declined: moving closer doesn't help. */
function signingFailure(attempt: Attempt, error: unknown): End {
  report(attempt, { reason: 'credential_error', error: String(error) })
  tell(attempt, tr('toast.unlockFailed'), { retry: retryOf(attempt) })
  return unmoved('not-sent')
}

/** Driving a car or setting something up twice does no harm. */
const mayRepeat = (attempt: Attempt) => attempt.options.car === true || isSettingUp(attempt)

/** Nobody knows whether the door has moved: until somebody has looked, no road may send another command. */
function unclear(attempt: Attempt): End {
  const { hub, action, cmd } = attempt
  noteUnloggedCommand(hub, action)
  const moving = actuatorGuardMs(cmd)
  const guardMs = mayRepeat(attempt) ? moving : Math.max(OUTCOME_UNKNOWN_GUARD_MS, moving)
  return { outcome: 'outcome-unknown', guardMs }
}

function failureText(attempt: Attempt, { why, issue, delivery }: ProximityError, text: string): string {
  if (why === 'outside hours') return outsideHoursText(attempt)
  // With the time a hub also lacks the keys that come with new hours.
  const lacksTime = why === 'not authorized' && hubTables(attempt.hub).hours?.clockSet === false
  if ((lacksTime || why === 'no clock') && !canTellTime(attempt)) return tr('hours.lockClockOffline')
  if (issue === 'bt_off') return tr('ble.offBody')
  return delivery === 'unknown' && mayRepeat(attempt) ? tr('unlock.err.outOfRange') : text
}

/** An open app doesn't load anew where it has lost its connection, so no load has failed there. */
const hasServer = ({ store }: Attempt) => store.getState().error === null && hearsServer()

/** Only the server knows the time for a hub, and for some minutes whoever has asked it. */
const canTellTime = (attempt: Attempt) =>
  hasServer(attempt) ||
  tellsTime((cachedAllowlist(attempt.module.id)?.hours?.issuedAt ?? 0) * 1000, serverNowMs())

/**
 * Whoever is far away would look for the mistake at the hub. To cars, to hubs without Wi-Fi and for setting one up the
 * server is no road.
 */
async function troubleFromAfar(attempt: Attempt): Promise<string> {
  if (hearsServer() || attempt.options.car || isSettingUp(attempt)) return ''
  // While the phone was put away, nobody has asked the server.
  if (attempt.isLate() || !hasNetworkOf(attempt.store, attempt.module)) return ''
  const trouble = await serverTrouble()
  const advice = trouble === 'net.noServer' ? `${tr('net.noServer.message')} ` : ''
  return `${tr(`${trouble}.title`)}. ${advice}`
}

/** What a person can do about it. */
export function bleIssueAction(issue: BleIssue | undefined): UnlockResult['action'] {
  if (issue === 'permission_denied')
    return {
      label: tr('unlock.err.openSettings'),
      run: () => void systemPages.openAppSettings().catch(() => {}),
    }
  if (issue === 'location_off') return { label: tr('unlock.err.openLocation'), run: openLocationSettings }
  return undefined
}

export const openLocationSettings = () =>
  void systemPages.sendIntent('android.settings.LOCATION_SOURCE_SETTINGS').catch(() => {})
