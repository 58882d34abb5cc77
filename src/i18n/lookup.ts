import { facts } from '@/platform'
import { type AppVariant, appVariant } from './app-variant'
import { appstoreEn, appstoreFa } from './dictionaries/dict-appstore'
import { oldAndroidEn, oldAndroidFa } from './dictionaries/dict-old-android'
import { en, fa, type TextKey } from './dictionaries/dictionary'
import { inDigits } from './digits'
import { type AppLang, isRtl, useLangStore } from './language'

export type TextParams = Record<string, string | number>

type Texts = Partial<Record<string, string>>

const dictionaries: Record<AppLang, Texts> = { en, fa }

const overlays: Partial<Record<AppVariant, Record<AppLang, Texts>>> = {
  appstore: { en: appstoreEn, fa: appstoreFa },
}

const onOldAndroid: Record<AppLang, Texts> = { en: oldAndroidEn, fa: oldAndroidFa }

/** Whether the phone asks for the location where newer ones ask for Bluetooth. */
const isOldAndroid = !facts.IS_WEB && facts.apiLevel < 31

// Names and links keep the digits they were written with: in others, a network isn't found and a link is dead.
const KEEPS_DIGITS = new Set([
  'name',
  'names',
  'actor',
  'target',
  'user',
  'inviter',
  'door',
  'doors',
  'device',
  'devices',
  'house',
  'ssid',
  'prev',
  'label',
  'url',
])

const keepsDigits = (placeholder: string, key: string) =>
  KEEPS_DIGITS.has(placeholder) ||
  (key.startsWith('activity.log.settings.') && (placeholder === 'from' || placeholder === 'to'))

const textIn = (lang: AppLang, key: TextKey) =>
  (isOldAndroid && onOldAndroid[lang][key]) ||
  (overlays[appVariant()]?.[lang][key] ?? dictionaries[lang][key])

/** What a language lacks is told in English. */
export function translate(lang: AppLang, key: TextKey, params: TextParams = {}): string {
  const found = textIn(lang, key) ?? textIn('en', key) ?? key
  return inDigits(found, lang).replace(/\{([A-Za-z]+)\}/g, (placeholder, name: string) => {
    const value = params[name]
    if (value === undefined) return placeholder
    return keepsDigits(name, key) ? String(value) : inDigits(value, lang)
  })
}

/** Looks a text up in the language of this moment, for code that is not a screen. */
export const tr = (key: TextKey, params?: TextParams) => translate(useLangStore.getState().lang, key, params)

const translators = {
  en: (key: TextKey, params?: TextParams) => translate('en', key, params),
  fa: (key: TextKey, params?: TextParams) => translate('fa', key, params),
}

/** Looks texts up for a screen, which then follows the language. */
export function useT() {
  const { lang, setLang } = useLangStore()
  return { t: translators[lang], lang, setLang, isRTL: isRtl(lang) }
}
