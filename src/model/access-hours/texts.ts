import { clockDigits } from '@/i18n/digits'
import type { AppLang } from '@/i18n/language'
import { translate } from '@/i18n/lookup'
import { errorBodyOf } from '@/lib/http-failure'
import { isRecord } from '@/lib/is-record'
import { RESULT_HOURS_NO_CLOCK, RESULT_OUTSIDE_HOURS } from '@/protocol/verdicts'
import { MAX_RANGES, type TimeSpan, WEEK } from './ranges'
import type { HoursRange } from './types'
import type { HoursIssue } from './validation'

// ── Days and clock times ────────────────────────────────────────────────────

export type WeekDay = (typeof WEEK)[number]

export const dayName = (lang: AppLang, day: WeekDay) => translate(lang, `hours.day.${day}`)
export const dayShort = (lang: AppLang, day: WeekDay) => translate(lang, `hours.dayShort.${day}`)

export function clockField(minutes: number, lang: AppLang): string {
  return clockDigits(Math.floor(minutes / 60), minutes % 60, lang)
}

/** Persian sentences name the time as one says it: "۹" or "۹:۰۵". */
function clock(minutes: number, lang: AppLang): string {
  const field = clockField(minutes, lang)
  return lang === 'fa' ? field.replace(/^۰|:۰۰$/g, '') : field
}

/** The week doesn't wrap: Friday and Saturday never join. */
export function daysLabel(mask: number, lang: AppLang): string {
  const days = WEEK.filter(day => mask & (1 << day))
  if (days.length === WEEK.length) return translate(lang, 'hours.everyDay')
  const parts: string[] = []
  while (days.length > 0) {
    const gap = days.findIndex((day, i) => day !== days[0]! + i)
    const run = days.splice(0, gap < 0 ? days.length : gap).map(day => dayName(lang, day))
    if (run.length < 3) parts.push(...run)
    else parts.push(translate(lang, 'hours.run', { from: run[0]!, to: run.at(-1)! }))
  }
  const last = parts.pop() ?? ''
  return parts.length > 0
    ? parts.join(translate(lang, 'hours.listSep')) + translate(lang, 'hours.and') + last
    : last
}

// ── Ranges ──────────────────────────────────────────────────────────────────

function spanClocks({ start, end }: TimeSpan, lang: AppLang) {
  const to = clock(end, lang)
  return { from: clock(start, lang), to: end < start ? translate(lang, 'hours.nextDay', { to }) : to }
}

export function presetLabel(span: TimeSpan, lang: AppLang): string {
  return translate(lang, 'hours.run', spanClocks(span, lang))
}

export function formatRange(range: HoursRange, lang: AppLang): string {
  const days = daysLabel(range.days, lang)
  return range.start === 0 && range.end === 1439
    ? translate(lang, 'hours.range.allDay', { days })
    : translate(lang, 'hours.range', { days, ...spanClocks(range, lang) })
}

export function formatRanges(ranges: readonly HoursRange[] | undefined, lang: AppLang): string {
  if (!ranges?.length) return translate(lang, 'hours.always')
  return ranges.map(range => formatRange(range, lang)).join(translate(lang, 'hours.rangesSep'))
}

// ── Problems and refusals ───────────────────────────────────────────────────

export function issueMessage({ code }: HoursIssue, lang: AppLang): string {
  return code === 'unknown_door'
    ? translate(lang, 'hours.err.same_as')
    : translate(lang, `hours.err.${code}`, { n: MAX_RANGES })
}

export const HOURS_ERROR_CODES = [
  'invalid_hours',
  'hours_outside_yours',
  'owner_has_no_hours',
  'alarm_needs_entrance_sensor',
  'hours_table_full',
  'outside_hours',
] as const

/** What a refused request says about hours; none when it is about something else. */
export function hoursErrorText(error: unknown, lang: AppLang): string | undefined {
  const body = errorBodyOf(error)
  if (!isRecord(body)) return undefined
  const code = HOURS_ERROR_CODES.find(known => known === body.detail)
  if (code === undefined) return undefined
  if (code !== 'outside_hours') return translate(lang, `hours.server.${code}`)
  return typeof body.error === 'string' && body.error ? body.error : undefined
}

export function hoursOutsideMessage(ranges: readonly HoursRange[] | undefined, lang: AppLang): string {
  return ranges?.length
    ? translate(lang, 'hours.outside', { hours: formatRanges(ranges, lang) })
    : translate(lang, 'hours.outsideNow')
}

/** The words for a hub's verdict on hours; none for every other verdict. */
export function lockHoursResultMessage(
  verdict: number,
  ranges: readonly HoursRange[] | undefined,
  lang: AppLang,
): string | undefined {
  if (verdict === RESULT_OUTSIDE_HOURS) return hoursOutsideMessage(ranges, lang)
  if (verdict === RESULT_HOURS_NO_CLOCK) return translate(lang, 'hours.lockClock')
}

export const lockOldNote = (lang: AppLang) => translate(lang, 'hours.lockOld')
