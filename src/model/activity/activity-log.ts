import type { TextKey } from '@/i18n/dictionaries/dictionary'
import { ltrIsolate } from '@/i18n/direction'
import type { AppLang } from '@/i18n/language'
import type { tr } from '@/i18n/lookup'
import { pressWord } from '../doors/door-buttons'
import type { Endpoint } from '../records/endpoint'
import { scopedDoorLabel } from '../records/endpoint-labels'
import type { Module } from '../records/module'
import type { ActivityRow, AdminRow, LogKey } from './activity'
import { activityEndpoint, onlyEndpoint } from './activity-feed'

/** Whether the row is about its actor's own access. */
export function isSelfActed(row: ActivityRow): boolean {
  if (row.selfActed || row.left) return true
  if (row.targetUserId === undefined) return false
  if (row.userId !== 'unknown') return Number(row.userId) === row.targetUserId
  const name = row.userName?.trim()
  return !!name && name === row.targetName?.trim()
}

/** Rows that name no actor read the same for everybody. */
const WITHOUT_ACTOR = [
  'doorOpenedManual',
  'doorClosedManual',
  'autoCloseMissed',
  'autoCloseNoKey',
  'autoCloseNoSensor',
  'autoCloseOffline',
  'autoCloseNoAnswer',
  'autoCloseStillOpen',
] as const satisfies LogKey[]

const namesNoActor = (key: LogKey): key is (typeof WITHOUT_ACTOR)[number] =>
  WITHOUT_ACTOR.some(known => known === key)

/** The sentence of an administrative row, from the point of view of whoever reads it. */
export function adminLogKey(row: AdminRow, viewerIsActor: boolean, module: Module | undefined): TextKey {
  const { logKey } = row
  return (
    (isSelfActed(row) && ownAccessKey(row, viewerIsActor)) ||
    (logKey === 'settingsChanged' && settingsKey(row, viewerIsActor, module)) ||
    (namesNoActor(logKey) ? `activity.log.${logKey}` : `activity.log.${logKey}${viewerIsActor ? 'Self' : ''}`)
  )
}

function ownAccessKey({ logKey, transfer }: AdminRow, viewerIsActor: boolean): TextKey | undefined {
  const you = viewerIsActor ? 'You' : ''
  switch (logKey) {
    case 'accessRevoked':
      return `activity.log.left${you}`
    case 'accessChanged':
      return transfer ? `activity.log.handedOver${you}` : `activity.log.accessChangedOwn${you}`
    case 'accessGranted':
      return `activity.log.accessGrantedOwn${you}`
    case 'houseMemberRemoved':
      return viewerIsActor ? 'activity.log.houseMemberLeftSelf' : 'activity.log.houseMemberLeft'
    case 'houseMemberChanged':
      return transfer ? `activity.log.houseHandedOver${you}` : `activity.log.houseMemberChangedOwn${you}`
    default:
      return undefined
  }
}

function settingsKey(row: AdminRow, viewerIsActor: boolean, module: Module | undefined): TextKey | undefined {
  const { settingsKind } = row
  if (!settingsKind) return undefined
  if (settingsKind === 'armedBySchedule' || settingsKind === 'disarmedBySchedule') {
    return `activity.log.settings.${settingsKind}`
  }
  const kind =
    settingsKind === 'sensorRemoved' && !namesItsDoor(row, module) ? 'sensorRemovedNoDoor' : settingsKind
  return `activity.log.settings.${kind}${viewerIsActor ? 'Self' : ''}`
}

function namesItsDoor({ endpointId }: AdminRow, module: Module | undefined): boolean {
  if (!module) return false
  return endpointId === undefined
    ? onlyEndpoint(module) !== undefined
    : module.endpoints.some(endpoint => endpoint.endpointId === endpointId)
}

/** The door that an administrative row speaks of. */
export function adminRowDoor(row: ActivityRow, module: Module | undefined): string {
  if (!module) return row.deviceName ?? '—'
  const isNamed = row.endpointId !== undefined || row.target !== undefined
  const door = isNamed ? activityEndpoint(row, module) : undefined
  // It happened at a door that is gone or that the reader may not open, and so at none of those that they know.
  if (!door && row.endpointId !== undefined && row.logKey && namesNoActor(row.logKey))
    return module.name || '—'
  return door?.label || scopedDoorLabel(module, row.scope)
}

/** The sentence of something that happened at a keypad. */
export function keypadAttemptText(row: ActivityRow, key: TextKey, actorName: string, t: typeof tr): string {
  const isKnown = row.userId !== 'unknown' || !!row.userName
  const digits = row.digits ? row.digits + (row.overflow ? '…' : '') : '—'
  const text = t(key, {
    digits: ltrIsolate(digits),
    name: isKnown ? actorName : (row.codeLabel ?? actorName),
  })
  if (row.logKey !== 'keypadLocked' || !row.count || row.count < 2) return text
  return `${text} (${ltrIsolate(t('keypad.times', { n: row.count }))})`
}

/** What somebody did to a door, as it follows their name. A Persian sentence ends in its verb. */
export function deedText(
  { action, button }: ActivityRow,
  door: string,
  endpoint: Endpoint | undefined,
  isSelf: boolean,
  { t, lang }: { t: typeof tr; lang: AppLang },
): string {
  const self = isSelf ? 'Self' : ''
  const deed = button
    ? t(`activity.buttonPressed${self}`, { button: pressWord(button, endpoint, t) })
    : t(`activity.${action === 'unlocked' ? 'unlocked' : 'closed'}${self}`)
  return lang === 'fa' ? ` برای ${door} ${deed}` : ` ${deed} ${door}`
}
