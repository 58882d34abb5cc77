import { accessHoursEn, accessHoursFa } from '@/i18n/dictionaries/dict-access-hours'
import { faDigits } from '@/i18n/digits'
import { errorBodyOf } from '@/lib/http-failure'
import { isRecord } from '@/lib/is-record'
import { RESULT_HOURS_NO_CLOCK, RESULT_OUTSIDE_HOURS } from '@/protocol/verdicts'
import { MAX_RANGES, type TimeSpan, WEEK } from './ranges'
import type { HoursRange } from './types'
import type { HoursIssue } from './validation'

/** These texts are read by an explicit language; values come in that language's digits. */
export function hoursText(
  lang: string,
  key: keyof typeof accessHoursEn,
  values: Record<string, string> = {},
): string {
  const texts = lang === 'fa' ? accessHoursFa : accessHoursEn
  return texts[key].replace(/\{(\w+)\}/g, (_, name: string) => values[name] ?? '')
}

export const inDigits = (value: number | string, lang: string) =>
  lang === 'fa' ? faDigits(String(value)) : String(value)

// ── Days and clock times ────────────────────────────────────────────────────

export type WeekDay = (typeof WEEK)[number]

export const dayName = (lang: string, day: WeekDay) => hoursText(lang, `hours.day.${day}`)
export const dayShort = (lang: string, day: WeekDay) => hoursText(lang, `hours.dayShort.${day}`)

const twoDigits = (value: number) => String(value).padStart(2, '0')

export function clockField(minutes: number, lang: string): string {
  return inDigits(`${twoDigits(Math.floor(minutes / 60))}:${twoDigits(minutes % 60)}`, lang)
}

/** Persian sentences name a full hour alone: "۹". */
function clock(minutes: number, lang: string): string {
  if (lang !== 'fa') return clockField(minutes, lang)
  const past = minutes % 60
  return faDigits(`${Math.floor(minutes / 60)}${past ? `:${twoDigits(past)}` : ''}`)
}

/** The week doesn't wrap: Friday and Saturday never join. */
export function daysLabel(mask: number, lang: string): string {
  const days = WEEK.filter(day => mask & (1 << day))
  if (days.length === WEEK.length) return hoursText(lang, 'hours.everyDay')
  const parts: string[] = []
  while (days.length > 0) {
    const gap = days.findIndex((day, i) => day !== days[0]! + i)
    const run = days.splice(0, gap < 0 ? days.length : gap).map(day => dayName(lang, day))
    if (run.length < 3) parts.push(...run)
    else parts.push(hoursText(lang, 'hours.run', { from: run[0]!, to: run.at(-1)! }))
  }
  const last = parts.pop() ?? ''
  return parts.length > 0
    ? parts.join(hoursText(lang, 'hours.listSep')) + hoursText(lang, 'hours.and') + last
    : last
}

// ── Ranges ──────────────────────────────────────────────────────────────────

function spanClocks({ start, end }: TimeSpan, lang: string) {
  const to = clock(end, lang)
  return { from: clock(start, lang), to: end < start ? hoursText(lang, 'hours.nextDay', { to }) : to }
}

export function presetLabel(span: TimeSpan, lang: string): string {
  return hoursText(lang, 'hours.run', spanClocks(span, lang))
}

export function formatRange(range: HoursRange, lang: string): string {
  const days = daysLabel(range.days, lang)
  return range.start === 0 && range.end === 1439
    ? hoursText(lang, 'hours.range.allDay', { days })
    : hoursText(lang, 'hours.range', { days, ...spanClocks(range, lang) })
}

export function formatRanges(ranges: readonly HoursRange[] | undefined, lang: string): string {
  if (!ranges?.length) return hoursText(lang, 'hours.always')
  return ranges.map(range => formatRange(range, lang)).join(hoursText(lang, 'hours.rangesSep'))
}

// ── Problems and refusals ───────────────────────────────────────────────────

export function issueMessage({ code }: HoursIssue, lang: string): string {
  return code === 'unknown_door'
    ? hoursText(lang, 'hours.err.same_as')
    : hoursText(lang, `hours.err.${code}`, { n: inDigits(MAX_RANGES, lang) })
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
export function hoursErrorText(error: unknown, lang: string): string | undefined {
  const body = errorBodyOf(error)
  if (!isRecord(body)) return undefined
  const code = HOURS_ERROR_CODES.find(known => known === body.detail)
  if (code === undefined) return undefined
  if (code !== 'outside_hours') return hoursText(lang, `hours.server.${code}`)
  return typeof body.error === 'string' && body.error ? body.error : undefined
}

export function hoursOutsideMessage(ranges: readonly HoursRange[] | undefined, lang: string): string {
  return ranges?.length
    ? hoursText(lang, 'hours.outside', { hours: formatRanges(ranges, lang) })
    : hoursText(lang, 'hours.outsideNow')
}

/** The words for a hub's verdict on hours; none for every other verdict. */
export function lockHoursResultMessage(
  verdict: number,
  ranges: readonly HoursRange[] | undefined,
  lang: string,
): string | undefined {
  if (verdict === RESULT_OUTSIDE_HOURS) return hoursOutsideMessage(ranges, lang)
  if (verdict === RESULT_HOURS_NO_CLOCK) return hoursText(lang, 'hours.lockClock')
}

export const lockOldNote = (lang: string) => hoursText(lang, 'hours.lockOld')
