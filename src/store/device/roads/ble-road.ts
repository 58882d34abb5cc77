import {
  type BleIssue,
  bleUnlock,
  describeBleFailure,
  ensureKeyRegistered,
  flushUnlockLog,
  freshRssi,
  lastUnlockResult,
  makeSignCtx,
  noteUnloggedCommand,
  ProximityError,
  recordUnlockLog,
  type SignContext,
  type UnlockFailureReport,
} from '@/ble/ble-index'
import type { BlePhase } from '@/ble/ble-link'
import { authAPI } from '@/core/api/api-client'
import { isLeaseFresh } from '@/core/keys/unlock-lease'
import { useAuthStore } from '@/core/session/auth-store'
import { serverNowMs } from '@/core/session/server-clock'
import { needsAppUpdateForFirmware } from '@/core/update-policy/scoped-firmware'
import { tr } from '@/i18n/i18n'
import { bytesToBase64 } from '@/lib/bytes'
import { deadlineIn } from '@/lib/deadline'
import { safely } from '@/lib/safely'
import { waitWithin } from '@/lib/wait-within'
import { canDispatchFirmwareAction } from '@/model/doors/reachability'
import { crashReporter, facts, haptics, systemPages } from '@/platform'
import {
  ALLOWLIST_V3_FW,
  type Allowlist,
  actuatorGuardMs,
  BLE_MULTI_CONN_MIN_FW,
  hoursWriteDue,
  isCarAction,
  OUTCOME_UNKNOWN_GUARD_MS,
  PRE_WRITE_TIMEOUT_MS,
  RESULT_UNKNOWN_KEY,
  scopedBlobContainsKey,
  shouldCarryAllowlist,
  type VerdictCode,
} from '@/protocol/lock-protocol'
import { isFwUpdating } from '@/settings/fw-screen-state'
import type { DeviceStoreApi, Slice } from '../frame/slice'
import { hubTables } from '../hubs/hub-info'
import { loadEnds } from '../load/load'
import { finishActuator, remainingActuatorMs, tryAcquireActuator } from './actuator-guard'
import { allowlistFetch, cachedAllowlist, fetchAllowlist, hydrateAllowlistCache } from './allowlists'
import { type Command, closedText, commandOf, doorOf, outsideHoursText, targetName } from './command'
import {
  addOpening,
  deriveBusyModuleIds,
  isGateForRecords,
  noteActuated,
  noteUnlockFailure,
  showFirmwareAppUpdate,
} from './command-records'
import { cooldownLeft, noteOpening, pauseMs } from './cooldown'
import { noteCommand } from './last-commands'
import { cancelRelock, relockKey, scheduleRelock, withDoorLeft } from './relock'
import { awaitConfirm } from './unlock-confirms'
import type { UnlockOptions, UnlockOutcome, UnlockResult } from './unlock-types'

export interface BleRoadState {
  /** The last accepted command over Bluetooth, by module id. */
  bleNearby: Record<string, number>
  /** How far a running command has come, by endpoint key or module id. */
  bleStatus: Record<string, BlePhase>
}

export interface BleRoadActions {
  /** Never rejects. */
  _bleUnlock(moduleId: string, options?: UnlockOptions): Promise<UnlockOutcome>
}

const LEASE_WAIT_MS = 4000
const SIGNER_WAIT_MS = 10_000
const BRIEFLY_MS = 2000
const LIST_WAIT_MS = 2500
const REPAIR_MS = 3000
/** Android phones below this level need their location switched on to find a hub. */
const MODERN_ANDROID = 31

/** One command of one person over this road. */
interface Attempt extends Command {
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
type Stop = 'other account' | 'too late' | 'withdrawn' | 'loading' | 'no access'

/** A signed command from phone to hub. */
export const bleRoad: Slice<BleRoadState, BleRoadActions> = {
  initial: { bleNearby: {}, bleStatus: {} },

  actions: (_set, get, store) => ({
    async _bleUnlock(moduleId, options = {}) {
      if (options.authorize?.() === false) return 'cancelled'
      const userId = useAuthStore.getState().user?.id
      const module = get().modules.find(({ id }) => id === moduleId)
      if (userId === undefined || !module?.bleEnabled) return 'rejected'
      const command = commandOf(module, options)
      const attempt: Attempt = {
        ...command,
        store,
        userId,
        startedAt: Date.now(),
        isLate: deadlineIn(PRE_WRITE_TIMEOUT_MS),
        statusKey: options.endpointKey ?? moduleId,
      }
      if (facts.IS_WEB) {
        tell(attempt, tr('web.unlock.notSupported'))
        return 'not-sent'
      }
      return (await refusalBefore(attempt)) ?? send(attempt)
    },
  }),
}

// ── Before anything is sent ─────────────────────────────────────────────────

async function refusalBefore(attempt: Attempt): Promise<UnlockOutcome | undefined> {
  const { store, module, hub, kind, garage, cooldownKey } = attempt
  if (isFwUpdating(module.id)) {
    tell(attempt, tr('fw.card.updating'))
    return 'not-sent'
  }
  if (needsAppUpdateForFirmware(firmwareOf(attempt))) {
    showFirmwareAppUpdate(store)
    report(attempt, { reason: 'update_required' })
    return 'not-sent'
  }
  if (!(await loadEnds(store))) return stillLoading(attempt)
  if (!isLeaseFresh()) {
    await waitWithin(
      authAPI.me().catch(() => {}),
      LEASE_WAIT_MS,
    )
    if (!isLeaseFresh()) {
      tell(attempt, tr('toast.unlockNeedsOnline'), { retry: retryOf(attempt) })
      report(attempt, { reason: 'lease_stale' })
      return 'not-sent'
    }
  }

  const cooldown = kind === 'open' ? cooldownLeft(cooldownKey, pauseMs(garage, module)) : 0
  const guard = cooldown > 0 ? cooldown : remainingActuatorMs(hub)
  if (guard === 0) return undefined
  if (Number.isFinite(guard)) store.setState({ unlockCooldownUntil: Date.now() + guard })
  else toast(attempt, tr('unlock.err.busy'))
  return 'busy-not-enqueued'
}

const firmwareOf = ({ store, hub }: Attempt) => store.getState().deviceFw[hub] ?? 0

function stillLoading(attempt: Attempt): UnlockOutcome {
  tell(attempt, tr('common.loading'), { retry: retryOf(attempt) })
  return 'not-sent'
}

// ── On the way ──────────────────────────────────────────────────────────────

async function send(attempt: Attempt): Promise<UnlockOutcome> {
  const { store, hub } = attempt
  if (!tryAcquireActuator(hub)) {
    toast(attempt, tr('unlock.err.busy'))
    return 'busy-not-enqueued'
  }
  attempt.cmdBefore = store.getState().deviceDoor[hub]?.cmd
  let guardMs = 0
  try {
    const end = await exchange(attempt).catch(error => failure(attempt, error))
    guardMs = end.guardMs
    // The door has moved: whatever fails from here on, nobody may be told that it hasn't.
    if (end.outcome === 'accepted') await accept(attempt).catch(crashReporter.capture)
    return end.outcome
  } finally {
    finishActuator(hub, guardMs)
    if (guardMs > 0) noteCommand(attempt.module.id, attempt.garage)
    setPhase(attempt, undefined)
  }
}

/** Sends the command, unless something has changed meanwhile. Rejects when that fails. */
async function exchange(attempt: Attempt): Promise<End> {
  const { store, module, userId, cmd, options } = attempt
  const signer = await inTime(makeSignCtx(), SIGNER_WAIT_MS, 'credential setup timed out')
  if (signer.accountId !== userId) return stop(attempt, 'other account')
  await inTime(hydrateAllowlistCache(), BRIEFLY_MS, 'credential cache timed out')
  const allowlist = await listToCarry(attempt)
  if (store.getState().accessRefreshing) await loadEnds(store)
  const stopped = whyStop(attempt)
  if (stopped) return stop(attempt, stopped)

  const deliver = () =>
    bleUnlock(module.canonicalId, {
      accountId: userId,
      publicKeyRaw: signer.publicKeyRaw,
      sign: signer.sign,
      cmd,
      allowlist,
      softCodes: options.softCodes,
      authorize() {
        attempt.stopped = whyStop(attempt)
        return attempt.stopped === undefined
      },
      keepLink: firmwareOf(attempt) >= BLE_MULTI_CONN_MIN_FW,
      refreshSigner: () => sameSigner(userId),
      refreshAllowlist: code => repairedList(attempt, code),
      onPhase: phase => setPhase(attempt, phase),
    })
  const verdict = await deliver().catch(async error => {
    // A load that began on the way has held the command back. Nothing has moved, so it may go after the load.
    if (whyHeldBack(attempt, error) !== 'loading' || !(await loadEnds(store))) throw error
    return deliver()
  })
  safely(() => options.onCode?.(verdict))
  return { outcome: 'accepted', guardMs: actuatorGuardMs(cmd) }
}

async function inTime<T>(work: Promise<T>, ms: number, message: string): Promise<T> {
  const result = await waitWithin(work, ms)
  if (!result.completed) throw new ProximityError('failed', message)
  return result.value
}

async function sameSigner(userId: number): Promise<SignContext> {
  const signer = await makeSignCtx()
  if (signer.accountId !== userId) throw new Error('BLE account changed')
  return signer
}

const isSignedIn = ({ userId }: Attempt) => useAuthStore.getState().user?.id === userId

/** Asked right before the command is handed over, and once more right before it is written. */
function whyStop(attempt: Attempt): Stop | undefined {
  const { store, action, options } = attempt
  const { modules, accessRefreshing } = store.getState()
  if (!isSignedIn(attempt)) return 'other account'
  if (attempt.isLate()) return 'too late'
  if (accessRefreshing) return 'loading'
  if (options.authorize?.() === false) return 'withdrawn'
  const module = modules.find(({ id }) => id === attempt.module.id)
  return module?.bleEnabled && canDispatchFirmwareAction(module, action) ? undefined : 'no access'
}

/** Why the link was not allowed to write, where it is that what made it fail. */
const whyHeldBack = ({ stopped }: Attempt, error: unknown) =>
  error instanceof ProximityError && error.delivery === 'rejected' ? stopped : undefined

function stop(attempt: Attempt, reason: Stop): End {
  if (reason === 'other account') return unmoved('rejected')
  if (reason === 'withdrawn') return unmoved('cancelled')
  if (reason === 'loading') return unmoved(stillLoading(attempt))
  if (reason === 'too late') {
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

/** The hub's key list, when the hub may lack it. */
async function listToCarry(attempt: Attempt): Promise<Allowlist | undefined> {
  const { store, module, hub } = attempt
  let list = cachedAllowlist(module.id)
  if (list) {
    // Keeps the list fresh for the next time. Not now: the door comes first.
    setTimeout(() => isSignedIn(attempt) && fetchAllowlist(store, module), 0)
  } else {
    const result = await waitWithin(fetchAllowlist(store, module), LIST_WAIT_MS)
    list = (result.completed ? result.value : undefined) ?? cachedAllowlist(module.id)
  }
  if (!list) return undefined
  const firmware = firmwareOf(attempt)
  const { allowlistVersion, allowlistFormat = 0, hours } = hubTables(hub)
  const isScoped = list.blobV3 !== undefined
  return shouldCarryAllowlist(list.version, isScoped, allowlistVersion, firmware, allowlistFormat) ||
    hoursWriteDue(firmware, list.hours, hours, serverNowMs())
    ? list
    : undefined
}

/** The hub didn't find the phone's key: a list that surely has it, if one can be had in time. */
async function repairedList(attempt: Attempt, verdict: VerdictCode): Promise<Allowlist | undefined> {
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

function setPhase(attempt: Attempt, phase: BlePhase | undefined) {
  const { store, statusKey } = attempt
  const { bleStatus: before, remoteBusy } = store.getState()
  if (before[statusKey] === phase || (phase && !isSignedIn(attempt))) return
  const { [statusKey]: _last, ...others } = before
  const bleStatus = phase ? { ...others, [statusKey]: phase } : others
  store.setState({ bleStatus, busyModuleIds: deriveBusyModuleIds(bleStatus, remoteBusy) })
}

// ── After the hub has answered ──────────────────────────────────────────────

async function accept(attempt: Attempt) {
  const { store, module, hub, kind, action, cooldownKey, options, statusKey } = attempt
  const { lock = false, buttonAction } = options
  if (kind !== 'open' && !lock && buttonAction === undefined) noteUnloggedCommand(hub, action)
  haptics.notify('success')
  // The next account has nothing to do with this door; the log entry below stays with the one that opened it.
  if (isSignedIn(attempt)) {
    if (kind === 'open') noteOpening(cooldownKey)
    const door = doorOf(attempt)
    const movesDoor = kind === 'open' || kind === 'close'
    store.setState(({ modules, bleNearby }) => ({
      modules: movesDoor
        ? modules.map(other => (other.id === module.id ? withDoorLeft(other, door, kind === 'open') : other))
        : modules,
      bleNearby: { ...bleNearby, [module.id]: Date.now() },
    }))
    setPhase(attempt, undefined)

    if (kind === 'pulse' && !lock) toast(attempt, tr('toast.garageSent'))
    if (kind === 'open') scheduleRelock(store, module.id, door)
    if (kind === 'close' && !lock) cancelRelock(store, options.endpointKey ?? relockKey(module.id, true))
    if (movesDoor || lock) {
      noteActuated(store, statusKey, lock)
      toast(attempt, acceptedText(attempt))
    }
  }
  if (kind === 'open' || lock || (kind === 'close' && buttonAction !== undefined)) await log(attempt)
  if ((kind === 'open' || lock) && isSignedIn(attempt))
    addOpening(store, module, {
      userId: String(attempt.userId),
      action: lock ? 'locked' : 'unlocked',
      method: 'ble',
      target: isGateForRecords(module, options) ? 'garage' : 'door',
      endpointId: options.endpointId,
    })
}

function acceptedText(attempt: Attempt): string {
  const { kind, options } = attempt
  if (options.lock) return tr('toast.carLocked', { name: targetName(attempt) })
  return kind === 'close' ? closedText(attempt) : tr('toast.unlocked', { name: targetName(attempt) })
}

/** Once the opening lies on the phone, the server will hear of it, whenever that can be. */
async function log(attempt: Attempt) {
  const { module, hub, userId, kind, options, cmdBefore } = attempt
  const at = Date.now()
  const entry = recordUnlockLog(
    {
      deviceId: module.deviceId,
      at,
      garage: isGateForRecords(module, options),
      endpointId: options.endpointId,
      lock: options.lock || undefined,
      action: options.buttonAction,
    },
    userId,
  )
  const written = await waitWithin(entry, BRIEFLY_MS)
  if (written.completed && kind === 'open' && !options.garage)
    awaitConfirm(hub, { clientEventId: written.value, at, cmdBefore })
  void flushUnlockLog()
}

// ── When it fails ───────────────────────────────────────────────────────────

interface End {
  outcome: UnlockOutcome
  /** For how long the hub stays busy. */
  guardMs: number
}

/** The hub surely did nothing, and is free at once. */
const unmoved = (outcome: UnlockOutcome): End => ({ outcome, guardMs: 0 })

function failure(attempt: Attempt, error: unknown): End {
  const { store, options } = attempt
  const stopped = whyHeldBack(attempt, error)
  if (stopped) return stop(attempt, stopped)
  if (error instanceof ProximityError && error.message === 'app-update-required') {
    showFirmwareAppUpdate(store)
    report(attempt, { reason: 'update_required' })
    return unmoved('not-sent')
  }
  if (error instanceof ProximityError && error.kind === 'cancelled') return unmoved('cancelled')
  if (!(error instanceof ProximityError) || isSigningFailure(error)) {
    report(attempt, { reason: 'credential_error', error: String(error) })
    tell(attempt, tr('toast.unlockFailed'), { retry: retryOf(attempt) })
    return unmoved('not-sent')
  }

  const { messageKey, reason } = describeBleFailure(error, facts.apiLevel < MODERN_ANDROID)
  const { delivery, issue, message, kind } = error
  report(attempt, { reason, delivery, issue, error: message, result: lastUnlockResult() || undefined })
  if (delivery === 'busy') {
    toast(attempt, tr('unlock.err.busy'))
    return unmoved('busy-not-enqueued')
  }
  const isUnclear = delivery === 'unknown'
  if (!isUnclear || !options.quietUnknown) {
    const isTechnical = kind === 'failed' && !message.startsWith('rejected-') && message !== 'actuator-busy'
    tell(attempt, failureText(attempt, error, tr(messageKey)), {
      title: issue === 'bt_off' ? tr('ble.offTitle') : undefined,
      outcome: isUnclear ? 'outcome-unknown' : delivery === 'rejected' ? 'rejected' : 'not-sent',
      detail: isTechnical ? message : undefined,
      retry: isUnclear && !mayRepeat(attempt) ? undefined : retryOf(attempt),
      action: bleIssueAction(issue),
    })
  }
  return isUnclear ? unclear(attempt) : unmoved(delivery === 'rejected' ? 'rejected' : 'not-sent')
}

/** The phone's own key failed, or its owner declined: moving closer doesn't help. */
const isSigningFailure = ({ step, message, delivery }: ProximityError) =>
  delivery === 'pre-write' &&
  (step === 'sign' || step === 'signer repair' || message.startsWith('credential '))

/** Driving a car or setting something up twice does no harm. */
const mayRepeat = ({ options, kind }: Attempt) =>
  options.car === true || kind === 'sensor' || kind === 'config'

/** Nobody knows whether the door has moved: until somebody has looked, no road may send another command. */
function unclear(attempt: Attempt): End {
  const { hub, action, cmd } = attempt
  noteUnloggedCommand(hub, action)
  const moving = actuatorGuardMs(cmd)
  const guardMs = mayRepeat(attempt) ? moving : Math.max(OUTCOME_UNKNOWN_GUARD_MS, moving)
  return { outcome: 'outcome-unknown', guardMs }
}

function failureText(attempt: Attempt, { message, issue, delivery }: ProximityError, text: string): string {
  if (message === 'rejected-hours') return outsideHoursText(attempt)
  if (issue === 'bt_off') return tr('ble.offBody')
  return delivery === 'unknown' && mayRepeat(attempt) ? tr('unlock.err.outOfRange') : text
}

/** What a person can do about it. */
export function bleIssueAction(issue: BleIssue | undefined): UnlockResult['action'] {
  if (issue === 'permission_denied')
    return {
      label: tr('unlock.err.openSettings'),
      run: () => void systemPages.openAppSettings().catch(() => {}),
    }
  if (issue === 'location_off')
    return { label: tr('unlock.err.openLocation'), run: () => void openLocationSettings().catch(() => {}) }
  return undefined
}

const openLocationSettings = () => systemPages.sendIntent('android.settings.LOCATION_SOURCE_SETTINGS')

// ── What the person and the server learn ────────────────────────────────────

const retryOf =
  ({ store, module, options }: Attempt) =>
  () =>
    void store.getState()._bleUnlock(module.id, options)

const isHeard = (attempt: Attempt) => attempt.options.feedback !== 'inline' && isSignedIn(attempt)

function toast(attempt: Attempt, text: string) {
  if (isHeard(attempt)) attempt.store.getState().showToast(text)
}

function tell(attempt: Attempt, text: string, more?: Partial<Omit<UnlockResult, 'message'>>) {
  if (isHeard(attempt)) attempt.store.getState().showUnlockError(text, more)
}

function report(attempt: Attempt, failed: Omit<UnlockFailureReport, 'deviceId' | 'method'>) {
  const { store, module, options, startedAt, statusKey } = attempt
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
