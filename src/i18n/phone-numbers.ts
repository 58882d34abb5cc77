import { onlyDigits, toAsciiDigits } from '@/lib/ascii-digits'
import { withoutMarks } from '@/lib/unseen-marks'
import { flavor } from './app-variant'
import { ltrIsolate } from './direction'

const IRANIAN_MOBILE = /^989\d{9}$/
const INTERNATIONAL = /^[1-9]\d{8,14}$/

const takesCountryCodes = () => flavor().phoneNumbers === 'countryCode'

/** The digits of a number that is written with its country code; null for any other entry. */
function internationalDigits(text: string): string | null {
  if (!takesCountryCodes()) return null
  // Numbers copied from a contact or from this app carry direction marks.
  const typed = withoutMarks(toAsciiDigits(text)).trim()
  const digits = typed.replace(/\(\s*0\s*\)/g, '').replace(/\D/g, '')
  const withCountry = typed.startsWith('+') ? digits : digits.startsWith('00') ? digits.slice(2) : null
  return withCountry?.replace(/^980/, '98') ?? null
}

/** The form that the server stores and takes: digits only, country code first. */
export function normalizePhoneNumber(text: string): string {
  const international = internationalDigits(text)
  if (international !== null) return international
  return onlyDigits(text).replace(takesCountryCodes() ? /^0(?=9\d{9}$)/ : /^0(?=\d{10}$)/, '98')
}

export function validatePhoneNumber(text: string): boolean {
  const rule = internationalDigits(text) === null ? IRANIAN_MOBILE : INTERNATIONAL
  return rule.test(normalizePhoneNumber(text))
}

/** Tells a user name that is really a phone number. */
export const isStoredPhoneNumber = (text: string): boolean =>
  takesCountryCodes()
    ? INTERNATIONAL.test(toAsciiDigits(text).trim().replace(/^\+/, ''))
    : validatePhoneNumber(text)

export type PhoneProblem = 'prefix' | 'length'

/** What is wrong with an entry; while it is still being typed (`final` false) only what more digits can't mend. */
export function phoneNumberProblem(text: string, final: boolean): PhoneProblem | null {
  if (!text.trim()) return null
  const international = internationalDigits(text)
  if (international !== null) {
    if (international === '') return final ? 'prefix' : null
    if (international.startsWith('0')) return 'prefix'
    if (international.length > 15) return 'length'
    return final && international.length < 9 ? 'length' : null
  }
  const digits = onlyDigits(text)
  const length = digits.startsWith('09') ? 11 : digits.startsWith('989') ? 12 : null
  if (length === null) {
    const mayBecomeRight = '09'.startsWith(digits) || '989'.startsWith(digits)
    return mayBecomeRight && !final ? null : 'prefix'
  }
  if (digits.length > length) return 'length'
  return final && digits.length < length ? 'length' : null
}

/** The number as people read it; a text that is no phone number stays as it is. */
export function formatPhoneNumber(text: string): string {
  const number = normalizePhoneNumber(text)
  const [, area, middle, last] = /^98(9\d\d)(\d{3})(\d{4})$/.exec(number) ?? []
  if (!takesCountryCodes()) return area ? ltrIsolate(`0${area} ${middle} ${last}`) : text
  if (area) return ltrIsolate(`+98 ${area} ${middle} ${last}`)
  return INTERNATIONAL.test(number) ? ltrIsolate(`+${number}`) : text
}
