/*
 * Turns an activity row into what a person reads. `eventLine` settles who acted, then hands
 * administrative rows to `adminLine` and the others to `doorLine`; both choose a text key and have
 * the reader's `t` fill it in. `eventTime` stands apart because it depends on the current time,
 * which the sentence doesn't take.
 */
import type { TextKey } from '@/i18n/dictionaries/dictionary'
import type { AppLang } from '@/i18n/language'
import type { tr } from '@/i18n/lookup'
import { fmtAgoL, fmtApproxL, fmtClockL, fmtDateL } from '@/i18n/time-texts'
import { DAY_MS, MINUTE_MS } from '@/lib/time'
import { type ActivityActor, type ActivityRow, type AdminRow, isAdminRow } from '@/model/activity/activity'
import { activityActorOf, activityEndpoint } from '@/model/activity/activity-feed'
import { adminLogKey, adminRowDoor, deedText, keypadAttemptText } from '@/model/activity/activity-log'
import { endpointDisplayLabel } from '@/model/records/endpoint-labels'
import { minsAgoFromIso } from '@/model/records/heartbeat'
import type { Module } from '@/model/records/module'
import type { Person } from '@/model/records/person'
import type { IconName } from '@/ui/icon'

/** One event as a person reads it. */
export interface EventLine {
  /**
   * 'door' stands for a glyph that `EventRow` draws itself instead of a named icon.
   */
  icon: IconName | 'door'
  /** Who did it, or the door to which it happened; the sentence begins with it. */
  subject?: string
  /**
   * Follows the subject with nothing in between, so it must bring its own leading space. Without a
   * subject it is the whole sentence.
   */
  rest: string
  /**
   * The row uses them as keys, so no two may be equal.
   */
  tags: string[]
}

/** Who reads the events, in which language, and whom they know. */
export interface Reader {
  people: Person[]
  /** Names for the time before the first load. */
  actors: ActivityActor[]
  myId: string | undefined
  t: typeof tr
  lang: AppLang
  /** The day on which the events are read: the time of its midnight. */
  today: number
}

interface Actor {
  name: string
  isSelf: boolean
}

/**
 * Midnight in the device's time zone, in milliseconds, so that days compare with `===`. An
 * unreadable date gives NaN, which equals no day.
 */
export const midnightOf = (time: number | string) => new Date(time).setHours(0, 0, 0, 0)

/**
 * Without `at` just an age is known, and `day` plays no part: 1439 minutes pass, 1440 don't.
 */
export const isOnDay = ({ at, minsAgo }: ActivityRow, day: number) =>
  at === undefined ? minsAgo * MINUTE_MS < DAY_MS : midnightOf(at) === day

export function eventLine(row: ActivityRow, module: Module | undefined, reader: Reader): EventLine {
  const { people, actors, myId, t } = reader
  const { name, isSelf } = activityActorOf(row, people, actors, myId)
  const actor = { name: isSelf ? t('common.you') : (name ?? t('activity.someone')), isSelf }
  return isAdminRow(row) ? adminLine(row, module, actor, reader) : doorLine(row, module, actor, reader)
}

function adminLine(
  row: AdminRow,
  module: Module | undefined,
  actor: Actor,
  { myId, t, lang, today }: Reader,
): EventLine {
  const { logKey, expiresAt } = row
  // The row's id may be a number where the reader's is text, hence `String`. With nobody signed in
  // `myId` is undefined, which equals no text.
  const isMine = logKey === 'accessExpiring' && String(row.targetUserId) === myId
  const key = isMine ? 'activity.log.accessExpiringYou' : adminLogKey(row, actor.isSelf, module)
  const line = { icon: adminIcon(row), tags: [] }
  // Must come before the general texts: a keypad attempt is worded from the row itself.
  if (logKey.startsWith('keypad')) return { ...line, rest: keypadAttemptText(row, key, actor.name, t) }
  // Every text gets the same parameters, empty where the row has none. An expiry on the reader's
  // day shows the clock alone, "6:30 PM"; on another day the date comes first, "Mar 2, 6:30 PM".
  const rest = t(key, {
    actor: actor.name,
    target: row.targetName || t('activity.someone'),
    door: adminRowDoor(row, module),
    when: expiresAt ? (midnightOf(expiresAt) === today ? fmtClockL : fmtDateL)(expiresAt, lang) : '',
    from: row.from ?? '',
    to: row.to ?? '',
    label: row.label ?? '',
    secs: row.secs ?? '',
  })
  return { ...line, rest }
}

function adminIcon({ logKey, settingsKind }: AdminRow): EventLine['icon'] {
  if (/^(access|houseMember)/.test(logKey)) return 'person-outline'
  if (logKey === 'doorOpenedManual' || logKey === 'doorClosedManual') return 'door'
  return logKey.startsWith('keypad') || /^(keypad|code)/.test(settingsKind ?? '')
    ? 'keypad-outline'
    : 'settings-outline'
}

function doorLine(row: ActivityRow, module: Module | undefined, actor: Actor, reader: Reader): EventLine {
  const { t } = reader
  const { auto = false, codeLabel } = row
  const endpoint = activityEndpoint(row, module)
  // `||` rather than `??`, so that a hub with an empty name gets the dash as well.
  const door = endpoint ? endpointDisplayLabel(endpoint) : module?.name || '—'
  const scope =
    row.target && module?.garage?.enabled ? [t(row.target === 'garage' ? 'scope.garage' : 'scope.main')] : []

  const isKeypadOpen = row.method === 'keypad' && row.action === 'unlocked'
  // Has to precede the `auto` branch below. An automatic opening with the code label "Cleaner"
  // reads "Cleaner opened Front with the keypad"; without a label nobody can be named, and it
  // falls through to a sentence that begins with the door.
  if (isKeypadOpen && (!auto || codeLabel)) {
    // An automatic opening is never told as the reader's own, even if the row carries their id.
    const isSelf = !auto && actor.isSelf
    const key: TextKey = module
      ? `activity.keypadOpenedBy${isSelf ? 'Self' : ''}`
      : `activity.keypadOpenedByNoDoor${isSelf ? 'Self' : ''}`
    const name = (auto && codeLabel) || actor.name
    return { icon: 'keypad-outline', rest: t(key, { name, door }), tags: scope }
  }

  // `autoClose` wins over the row's own method. With neither a method nor `auto` this is false,
  // and no tag is made.
  const method = row.autoClose ? 'auto_close' : (row.method ?? (auto && 'auto'))
  const icon = row.action === 'unlocked' ? 'door' : 'lock-closed-outline'
  const tags = [...(method ? [t(`activity.method.${method}`)] : []), ...scope]
  if (auto) return { icon, tags, subject: door, rest: `  ${t(autoPhrase(row))}` }

  return { icon, tags, subject: actor.name, rest: deedText(row, door, endpoint, actor.isSelf, reader) }
}

function autoPhrase({ action, method, autoClosedDone }: ActivityRow): TextKey {
  // Whatever isn't `unlocked` reads as a closing.
  if (action === 'unlocked') return method === 'keypad' ? 'activity.keypadOpened' : 'activity.autoUnlocked'
  return autoClosedDone ? 'activity.autoClosedDone' : 'activity.autoClosed'
}

/** When it happened: today's events by their age. */
export function eventTime(row: ActivityRow, lang: AppLang, now: number): string {
  const { at, since, approx, minsAgo } = row
  // A row without `at` counts as today's, so `minsAgo: 120` reads "2h ago". `now` must come from
  // the same clock as `at`; `EventRow` passes server time.
  const isToday = at === undefined || midnightOf(at) === midnightOf(now)
  const when = isToday ? fmtAgoL(at ? minsAgoFromIso(at, now) : minsAgo, lang) : fmtDateL(at, lang)
  return approx ? fmtApproxL(when, since, at, lang) : when
}
