import type { TextKey } from '@/i18n/dictionaries/dictionary'
import type { tr } from '@/i18n/lookup'
import { clamp } from '@/lib/clamp'
import { mapChanged } from '@/lib/map-changed'
import { currentPosition, type DoorObservation } from '../door-state/door-observation'
import type { AutoCloseInfo, Endpoint, MissedClose } from '../records/endpoint'
import { isCloudOnline } from '../records/heartbeat'
import { type ByHub, hubKey, type Module } from '../records/module'
import { isRemoteGate, tileButtons } from './door-buttons'

export const AUTO_CLOSE_MIN_SECS = 60
export const AUTO_CLOSE_MAX_SECS = 900
export const AUTO_CLOSE_DEFAULT_SECS = 180
export const AUTO_CLOSE_PRESETS = [60, 180, 300, 600]

/** Why a door can't close by itself; for several doors the first of the list is told. */
const REASONS = [
  'lock_offline',
  'lock_firmware',
  'no_close_button',
  'no_sensor',
  'engine_off',
  'not_owner',
  'not_parking',
] as const
export type AutoCloseReason = (typeof REASONS)[number]

export interface AutoCloseDoor {
  module: Module
  endpoint: Endpoint
}

/** Only gates on a remote button can close by themselves. */
export const isAutoCloseDoor = isRemoteGate

const isRunning = (endpoint: Endpoint) =>
  endpoint.autoClose?.available === true && endpoint.autoClose.enabled && isAutoCloseDoor(endpoint)

function whyNotEligible(module: Module, endpoint: Endpoint, now: number): AutoCloseReason | undefined {
  const { autoClose, endpointId } = endpoint
  if (!isAutoCloseDoor(endpoint)) return 'not_parking'
  if (!autoClose?.available) return 'engine_off'
  if (module.myRole !== 'owner') return 'not_owner'
  if (module.sensorEndpointId !== endpointId) return 'no_sensor'
  const buttons = tileButtons(endpoint)
  if (buttons.length > 0 && !buttons.some(button => button.role === 'close')) return 'no_close_button'
  if (!isCloudOnline(module.lastHeartbeat, now)) return 'lock_offline'
  // The server judged when the app last loaded; the hub has come back since.
  if (autoClose.eligible || autoClose.reason === 'lock_offline') return undefined
  return REASONS.find(reason => reason === autoClose.reason) ?? 'engine_off'
}

export function autoCloseEligibility(
  module: Module,
  endpoint: Endpoint,
  now: number,
): { eligible: boolean; reason?: AutoCloseReason } {
  const reason = whyNotEligible(module, endpoint, now)
  return { eligible: reason === undefined, reason }
}

export interface AutoCloseSummary {
  doors: AutoCloseDoor[]
  eligible: AutoCloseDoor[]
  /** Those that their owner may set: the eligible ones, and the others that are on and can only be turned off. */
  settable: AutoCloseDoor[]
  available: boolean
  /** Why the door that is on can't close; without one the most urgent reason, when no door is eligible. */
  reason?: AutoCloseReason
  /** The door that is on, if possible one that can close. */
  enabled?: AutoCloseDoor
  /** The first door each that waits for the owner's key, or was not closed. */
  pendingHandoff?: AutoCloseDoor
  lastMissed?: AutoCloseDoor
}

export function autoCloseSummary(modules: Module[], now: number): AutoCloseSummary {
  const doors = modules.flatMap(module =>
    module.endpoints.filter(isAutoCloseDoor).map(endpoint => ({ module, endpoint })),
  )
  const reasons = new Map(doors.map(door => [door, whyNotEligible(door.module, door.endpoint, now)]))
  const eligible = doors.filter(door => !reasons.get(door))
  const isOn = ({ endpoint }: AutoCloseDoor) => endpoint.autoClose?.enabled === true
  const isMineAndOn = (door: AutoCloseDoor) => door.module.myRole === 'owner' && isOn(door)
  const running = eligible.find(isOn)
  const stuck = running ? undefined : doors.find(isMineAndOn)
  const urgent = REASONS.find(reason => [...reasons.values()].includes(reason))
  return {
    doors,
    eligible,
    settable: doors.filter(door => eligible.includes(door) || isMineAndOn(door)),
    available: doors.some(({ endpoint }) => endpoint.autoClose?.available),
    reason: stuck ? reasons.get(stuck) : eligible.length > 0 ? undefined : urgent,
    enabled: running ?? stuck ?? doors.find(isOn),
    pendingHandoff: doors.find(({ module, endpoint }) => awaitsMyKey(module, endpoint)),
    lastMissed: doors.find(({ module, endpoint }) => module.myCanGarage && autoCloseMissed(endpoint)),
  }
}

/** The owner's phone still has to give the hub the key with which it closes the gate. */
export function needsKeyHandoff(endpoint: Endpoint): boolean {
  return isRunning(endpoint) && !endpoint.autoClose?.keyOnLock
}

const awaitsMyKey = (module: Module, endpoint: Endpoint) =>
  module.myRole === 'owner' && needsKeyHandoff(endpoint)

export function autoCloseMissed(endpoint: Endpoint): MissedClose | undefined {
  return isRunning(endpoint) ? endpoint.autoClose?.lastMissed : undefined
}

export function missedLineKey({ reason }: MissedClose): TextKey {
  if (reason === 'still_open') return 'autoClose.card.stillOpen'
  return reason === 'no_answer' ? 'autoClose.card.noAnswer' : 'autoClose.card.missed'
}

interface CardNotice {
  kind: 'missed' | 'pending'
  key: TextKey
}

export function autoCloseCardNotice(
  module: Module,
  endpoint: Endpoint,
  suppressMissed = false,
): CardNotice | undefined {
  const missed = module.myCanGarage && !suppressMissed ? autoCloseMissed(endpoint) : undefined
  if (missed) return { kind: 'missed', key: missedLineKey(missed) }
  return awaitsMyKey(module, endpoint) ? { kind: 'pending', key: 'autoClose.card.pending' } : undefined
}

/** Whether the gate's tile offers to keep it open: only for one that surely stands open now. */
export function canShowHold(
  endpoint: Endpoint,
  observation: DoorObservation | undefined,
  mayOperate: boolean,
  now: number,
): boolean {
  const closesItself = isRunning(endpoint) && endpoint.autoClose?.keyOnLock === true
  return closesItself && mayOperate && currentPosition(endpoint, observation, now) === 'open'
}

export function clampAutoCloseSecs(value: unknown): number {
  if (typeof value !== 'number' || !Number.isFinite(value)) return AUTO_CLOSE_DEFAULT_SECS
  return clamp(Math.round(value), AUTO_CLOSE_MIN_SECS, AUTO_CLOSE_MAX_SECS)
}

export function fmtAutoCloseDelay(seconds: number, t: typeof tr): string {
  return seconds % 60 === 0 ? t('autoClose.min', { n: seconds / 60 }) : t('autoClose.secs', { n: seconds })
}

/** Changes what is known about a gate's auto-close; the same list when there is no such gate. */
export function withAutoClose(
  modules: Module[],
  moduleId: string,
  endpointId: number,
  patch: Partial<AutoCloseInfo>,
): Module[] {
  return mapChanged(modules, module => {
    if (module.id !== moduleId) return module
    const endpoints = mapChanged(module.endpoints, endpoint =>
      endpoint.endpointId === endpointId && endpoint.autoClose
        ? { ...endpoint, autoClose: { ...endpoint.autoClose, ...patch } }
        : endpoint,
    )
    return endpoints === module.endpoints ? module : { ...module, endpoints }
  })
}

/** A gate that was kept open and is closed by now is no longer held. */
export function clearHoldsOnClose(modules: Module[], doors: ByHub<{ open?: boolean | null }>): Module[] {
  const held = modules
    .filter(module => doors[hubKey(module)]?.open === false)
    .flatMap(module => module.endpoints.filter(endpoint => endpoint.autoClose?.holding))
  return held.reduce(
    (patched, { moduleId, endpointId }) => withAutoClose(patched, moduleId, endpointId, { holding: false }),
    modules,
  )
}
