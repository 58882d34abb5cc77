import type { AppLang } from '@/i18n/language'
import { translate } from '@/i18n/lookup'
import { DAY_MS, MINUTE_MS, parseTime, TEHRAN_OFFSET_MS } from '@/lib/time'
import { clockField, dayName, type WeekDay } from '@/model/access-hours/texts'
import type { ArmSchedule } from '@/model/door-state/door-observation'

/** An instant on Tehran's clock, whatever zone the phone is in; `day` counts from 1970-01-01, a Thursday. */
function tehranParts(instant: number) {
  const local = instant + TEHRAN_OFFSET_MS
  const day = Math.floor(local / DAY_MS)
  return {
    day,
    weekday: ((((day + 5) % 7) + 7) % 7) as WeekDay,
    minutes: Math.floor((local - day * DAY_MS) / MINUTE_MS),
  }
}

export function tehranTime(iso: string, lang: AppLang): string {
  const instant = parseTime(iso)
  return instant === undefined ? '' : clockField(tehranParts(instant).minutes, lang)
}

export function tehranWhen(iso: string, lang: AppLang, now: number): string {
  const instant = parseTime(iso)
  if (instant === undefined) return ''
  const time = tehranTime(iso, lang)
  const { day, weekday } = tehranParts(instant)
  const daysAhead = day - tehranParts(now).day
  if (daysAhead === 0) return translate(lang, 'arm.when.today', { time })
  if (daysAhead === 1) return translate(lang, 'arm.when.tomorrow', { time })
  return translate(lang, 'arm.when.day', { day: dayName(lang, weekday), time })
}

export interface ArmStatus {
  kind: 'pending' | 'offUntil' | 'active' | 'next'
  text: string
}

/** The state of a door's alarm schedule in one line. */
export function armStatus(arm: ArmSchedule, lang: AppLang, now: number): ArmStatus | undefined {
  if (!arm.arm_hours?.length) return undefined
  const time = arm.arm_window_end ? tehranTime(arm.arm_window_end, lang) : ''
  const when = (iso: string) => ({ when: tehranWhen(iso, lang, now) })

  if (arm.arm_pending && time) {
    return { kind: 'pending', text: translate(lang, 'arm.status.pending', { time }) }
  }
  if (arm.arm_off_until) {
    return { kind: 'offUntil', text: translate(lang, 'arm.status.offUntil', when(arm.arm_off_until)) }
  }
  if (arm.armed && arm.arm_by_schedule && time) {
    return { kind: 'active', text: translate(lang, 'arm.status.active', { time }) }
  }
  if (arm.arm_next_start) {
    return { kind: 'next', text: translate(lang, 'arm.status.next', when(arm.arm_next_start)) }
  }
}

/** How many people's out-of-hours alarm watches a door. */
export function outsideWatchLine(people: number, isOutsideNow: boolean, lang: AppLang): string {
  const line =
    people === 1 ? translate(lang, 'arm.outside.one') : translate(lang, 'arm.outside.many', { n: people })
  return isOutsideNow ? line + translate(lang, 'arm.outside.now') : line
}
