import { DAY_MS, MINUTE_MS } from '@/lib/time'
import { decimalDigits, inDigits } from './digits'
import { formatJalaliDateTime } from './jalali'
import type { AppLang } from './language'
import { translate } from './lookup'

const LOCALES: Record<AppLang, string> = { en: 'en-US', fa: 'fa-IR' }

export function fmtAgoL(minutes: number, lang: AppLang) {
  if (minutes < 1) return translate(lang, 'activity.justNow')
  if (minutes < 60) return translate(lang, 'activity.minsAgo', { n: minutes })
  const hours = Math.floor(minutes / 60)
  if (hours < 24) return translate(lang, 'activity.hoursAgo', { n: hours })
  return translate(lang, 'activity.daysAgo', { n: Math.floor(hours / 24) })
}

export const fmtSinceL = (time: number, lang: AppLang, now: number) =>
  fmtAgoL(Math.max(0, Math.round((now - time) / MINUTE_MS)), lang)

export const fmtClockL = (time: number | string, lang: AppLang) =>
  new Date(time).toLocaleTimeString(LOCALES[lang], { hour: 'numeric', minute: '2-digit' })

/** Without its year a date is taken for the nearest one. */
export const needsYear = (date: Date) => Math.abs(date.getTime() - Date.now()) > 182 * DAY_MS

export function fmtDateL(time: number | string, lang: AppLang) {
  const date = new Date(time)
  const year = needsYear(date)
  if (lang === 'fa') return formatJalaliDateTime(date, year)
  return date.toLocaleString(LOCALES.en, {
    month: 'short',
    day: 'numeric',
    year: year ? 'numeric' : undefined,
    hour: 'numeric',
    minute: '2-digit',
  })
}

/** The time of an ISO text: the clock alone, or with its date. */
export const fmtExactTime = (iso: string, lang: AppLang, clockOnly: boolean) =>
  clockOnly ? fmtClockL(iso, lang) : fmtDateL(iso, lang)

/** An event that is known to lie in a window at least this long is told by the window's ends. */
export const APPROX_WINDOW_MS = 300_000

export function fmtApproxL(
  when: string,
  start: string | null | undefined,
  end: string | null | undefined,
  lang: AppLang,
) {
  if (start && end && Date.parse(end) - Date.parse(start) >= APPROX_WINDOW_MS)
    return translate(lang, 'activity.between', { from: fmtDateL(start, lang), to: fmtDateL(end, lang) })
  return translate(lang, 'activity.approx', { when })
}

export const formatCountdown = (seconds: number, lang: AppLang) =>
  inDigits(`${Math.floor(seconds / 60)}:${String(seconds % 60).padStart(2, '0')}`, lang)

/** A span of time: in milliseconds below a second, else in seconds with at most one decimal. */
export function fmtDuration(ms: number, lang: AppLang) {
  if (!Number.isFinite(ms) || ms < 0) return '—'
  return ms < 1000
    ? `${inDigits(Math.round(ms), lang)} ${translate(lang, 'unit.ms')}`
    : `${decimalDigits(Math.round(ms / 100) / 10, lang)} ${translate(lang, 'unit.seconds')}`
}
