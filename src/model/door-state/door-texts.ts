import type { TextKey } from '@/i18n/dictionaries/dictionary'
import { clockDigits } from '@/i18n/digits'
import { formatJalaliDate } from '@/i18n/jalali'
import type { AppLang } from '@/i18n/language'
import type { tr } from '@/i18n/lookup'
import { fmtAgoL } from '@/i18n/time-texts'
import { DAY_MS, MINUTE_MS } from '@/lib/time'
import { type DoorObservation, isLastKnown } from './door-observation'
import { POSITION_FRESH_MS } from './door-position'

/** The line under a door: its state and since when, or what was last known. */
export function doorLine(
  stateKey: TextKey | undefined,
  observation: DoorObservation | undefined,
  now: number,
  t: typeof tr,
  lang: AppLang,
): string {
  if (!stateKey) return ''
  if (!observation || (stateKey !== 'door.open' && stateKey !== 'door.closed')) return t(stateKey)
  const { lastKnown, observedAt, reportAt = observedAt, changedAt } = observation
  const state = stateKey === 'door.open' ? 'open' : 'closed'
  // The age of what an offline hub last said stands in the door's sheet.
  if (isLastKnown(observation, now) && lastKnown !== 'lockOffline' && reportAt !== undefined) {
    return t(`door.lastKnownAgo.${state}`, { ago: fmtDoorTime(reportAt, now, t, lang) })
  }
  if (lastKnown) return t(`door.lastKnown.${state}`)
  if (changedAt === undefined) return t(stateKey)
  return t(`door.${state}Since`, { time: fmtDoorTime(changedAt, now, t, lang) })
}

/** Today's clock time, yesterday's, or the date. */
export function fmtDoorTime(time: number, now: number, t: typeof tr, lang: AppLang): string {
  const date = new Date(time)
  const days = Math.round((midnight(new Date(now)) - midnight(date)) / DAY_MS)
  if (days > 1) {
    return lang === 'fa'
      ? formatJalaliDate(date)
      : date.toLocaleDateString('en-US', { month: 'short', day: 'numeric' })
  }
  const clock = clockDigits(date.getHours(), date.getMinutes(), lang)
  return days === 1 ? t('door.yesterdayAt', { time: clock }) : clock
}

const midnight = (date: Date) => new Date(date.getFullYear(), date.getMonth(), date.getDate()).getTime()

export function fmtDoorAgo(time: number, now: number, t: typeof tr, lang: AppLang): string {
  const seconds = Math.max(0, Math.floor((now - time) / 1000))
  if (seconds < 10) return t('activity.justNow')
  if (seconds < 60) return t('activity.secsAgo', { n: seconds - (seconds % 10) })
  return fmtAgoL(Math.floor(seconds / 60), lang)
}

/**
 * How soon the door can read differently: each second during the first minute after a change, then each minute, and
 * when a reading grows old.
 */
export function doorTickMs(observation: DoorObservation | undefined, now: number): number {
  const { lastKnown, reportAt, changedAt, observedAt } = observation ?? {}
  const shown = lastKnown === 'phone' ? reportAt : changedAt
  const tick = shown !== undefined && now - shown < MINUTE_MS ? 1000 : MINUTE_MS
  const left = observedAt !== undefined ? observedAt + POSITION_FRESH_MS - now : 0
  return left > 0 ? Math.min(tick, left) : tick
}
