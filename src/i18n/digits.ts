import type { AppLang } from './language'

/** Writes the ASCII digits of a text as Persian ones. */
export const faDigits = (text: string) =>
  text.replace(/[0-9]/g, digit => String.fromCharCode(0x06f0 + Number(digit)))

/** In the digits that the language reads. */
export const inDigits = (value: number | string, lang: AppLang) =>
  lang === 'fa' ? faDigits(String(value)) : String(value)

/** Beside Persian digits a "v" reads as a seven. */
export const versionText = (version: number, lang: AppLang) =>
  lang === 'fa' ? faDigits(String(version)) : `v${version}`

/** A time of the day, such as "08:05". */
export const clockDigits = (hours: number, minutes: number, lang: AppLang) =>
  inDigits([hours, minutes].map(part => String(part).padStart(2, '0')).join(':'), lang)

/** A number with its fraction, such as "1.5". */
export const decimalDigits = (value: number, lang: AppLang) =>
  lang === 'fa' ? faDigits(String(value).replace('.', '٫')) : String(value)
