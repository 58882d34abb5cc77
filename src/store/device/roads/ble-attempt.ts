import { freshRssi, type UnlockFailureReport } from '@/ble/reports/unlock-failure-queue'
import { useAuthStore } from '@/core/session/auth-store'
import type { DeviceStoreApi } from '../base/slice'
import type { UnlockOutcome, UnlockResult } from '../base/unlock-types'
import { type Command, showFirmwareAppUpdate } from './command'
import { isGateForRecords, noteUnlockFailure } from './failure-reports'

/** One command of one person over Bluetooth. */
export interface Attempt extends Command {
  store: DeviceStoreApi
  userId: number
  startedAt: number
  /** Names the command in `bleStatus` and `actuatedAt`. */
  statusKey: string
  /** The hub's command counter before. */
  cmdBefore?: number
  /** The app may have slept since the hold: no door may open long after it. */
  isLate(): boolean
  /** Why the command must not go out any more, once that has turned out. */
  stopped?: Stop
}

/** What has changed since the hold. */
export type Stop = 'other account' | 'too late' | 'withdrawn' | 'loading' | 'no access' | 'other buttons'

/** How an attempt ended. */
export interface End {
  outcome: UnlockOutcome
  /** For how long the hub stays busy. */
  guardMs: number
}

export const firmwareOf = ({ store, hub }: Attempt) => store.getState().deviceFw[hub] ?? 0

export const isSignedIn = ({ userId }: Attempt) => useAuthStore.getState().user?.id === userId

/** The command moves no door, and is but one step of several. */
export const isSettingUp = ({ kind }: Attempt) => kind === 'sensor' || kind === 'config'

/** For the button that tries it again. Where a hub is set up the page offers the next try. */
export const retryOf = (attempt: Attempt) => {
  const { store, module, options } = attempt
  if (isSettingUp(attempt)) return undefined
  return options.retry ?? (() => void store.getState()._bleUnlock(module.id, options))
}

const isHeard = (attempt: Attempt) => attempt.options.feedback !== 'inline' && isSignedIn(attempt)

export function toast(attempt: Attempt, text: string) {
  if (isHeard(attempt)) attempt.store.getState().showToast(text)
}

export function tell(attempt: Attempt, text: string, more?: Partial<Omit<UnlockResult, 'message'>>) {
  const { store, module, options } = attempt
  const mayHaveMoved = more?.outcome === 'outcome-unknown'
  if (!isHeard(attempt) || !(mayHaveMoved || isWorthTelling(attempt))) return
  const unaskedAt = options.unasked && !mayHaveMoved ? module.id : undefined
  store.getState().showUnlockError(text, { ...more, unaskedAt })
}

const isWorthTelling = ({ store, options: { unasked } }: Attempt) =>
  !unasked || (unasked === 'first' && !store.getState().unlockResult)

/** Ends an attempt at a hub whose firmware is too new for this app. */
export function refuseOutdatedApp(attempt: Attempt) {
  if (isWorthTelling(attempt)) showFirmwareAppUpdate(attempt.store)
  report(attempt, { reason: 'update_required' })
  return 'not-sent' as const
}

/** The server learns why the door stayed shut. */
export function report(attempt: Attempt, failed: Omit<UnlockFailureReport, 'deviceId' | 'method'>) {
  const { store, module, options, startedAt, statusKey } = attempt
  if (options.unasked === 'again') return
  const { bleRssi, bleStatus } = store.getState()
  noteUnlockFailure(
    options,
    {
      deviceId: module.deviceId,
      endpointId: options.endpointId,
      garage: isGateForRecords(module, options),
      lock: options.lock,
      method: 'ble',
      durationMs: Math.max(0, Date.now() - startedAt),
      rssi: freshRssi(bleRssi[module.id]),
      stage: bleStatus[statusKey],
      ...failed,
    },
    attempt.userId,
  )
}
