import { Children, type ReactNode, useContext } from 'react'
import { Text, type TextProps, type TextStyle } from 'react-native'
import { hasRtlLetter, ltrParagraph, rtlParagraph } from '@/i18n/direction'
import { type AppLang, isRtl, useLangStore } from '@/i18n/language'
import { isTextLarge } from './large-text'
import { SpokenNames } from './spoken-names'
import { fontFamily, type, useTheme } from './theme'

export type TextVariant = keyof typeof type
export type TextWeight = 'regular' | 'semi' | 'bold'

/** A title is a heading to a screen reader too. */
const HEADINGS: readonly TextVariant[] = ['hero', 'title', 'heading']

/** What is large already grows less with the phone's text size, as newer phones do by themselves. */
const LARGEST: Partial<Record<TextVariant, number>> = { hero: 1.2, title: 1.45, heading: 1.65 }

export interface AppTextProps extends TextProps {
  variant?: TextVariant
  weight?: TextWeight
  color?: string
  center?: boolean
}

const f = fontFamily
const LATIN = { regular: f.body, semi: f.bodySemi, bold: f.bodyBold }
const LATIN_DISPLAY = { regular: f.display, semi: f.display, bold: f.displayHeavy }
const PERSIAN = { regular: f.faBody, semi: f.faSemi, bold: f.faBold }
const PERSIAN_DISPLAY = { ...PERSIAN, bold: f.faExtraBold }

const FACES: Record<AppLang, Record<TextVariant, Record<TextWeight, string>>> = {
  en: {
    hero: LATIN_DISPLAY,
    title: LATIN_DISPLAY,
    heading: LATIN_DISPLAY,
    body: LATIN,
    label: LATIN,
    caption: LATIN,
  },
  fa: {
    hero: PERSIAN_DISPLAY,
    title: PERSIAN_DISPLAY,
    heading: PERSIAN,
    body: PERSIAN,
    label: PERSIAN,
    caption: PERSIAN,
  },
}

/** The app's language decides face, side and line height, whatever the script of the text. */
function textStyle(lang: AppLang, variant: TextVariant, weight: TextWeight): TextStyle {
  const { fontSize, lineHeight } = type[variant]
  return {
    fontSize,
    // Vazirmatn reaches further up and down than the Latin faces. Large letters need less air.
    lineHeight: lang === 'fa' ? Math.round(lineHeight * (isTextLarge() ? 1.3 : 1.5)) : lineHeight,
    fontFamily: FACES[lang][variant][weight],
  }
}

const ALIGNED = {
  en: { textAlign: 'left', writingDirection: 'ltr' },
  fa: { textAlign: 'right', writingDirection: 'rtl' },
  centre: { textAlign: 'center' },
} as const

export function AppText({
  variant = 'body',
  weight = 'regular',
  color,
  center,
  role = HEADINGS.includes(variant) ? 'heading' : undefined,
  'aria-live': live = role === 'alert' ? 'assertive' : role === 'status' ? 'polite' : undefined,
  maxFontSizeMultiplier,
  numberOfLines,
  style,
  children,
  ...text
}: AppTextProps) {
  const { c } = useTheme()
  const lang = useLangStore(store => store.lang)
  const isName = useContext(SpokenNames).includes(children)
  return (
    <Text
      {...(isName && { importantForAccessibility: 'no' })}
      {...text}
      maxFontSizeMultiplier={maxFontSizeMultiplier ?? LARGEST[variant]}
      // Fewer large letters stand on a line: what fits in one else takes two.
      numberOfLines={
        numberOfLines && !maxFontSizeMultiplier && isTextLarge() ? 2 * numberOfLines : numberOfLines
      }
      role={role}
      aria-live={live}
      // On a phone a text knows `aria-live` by this name only, and no role makes it heard.
      accessibilityLiveRegion={live === 'off' ? 'none' : live}
      style={[
        textStyle(lang, variant, weight),
        ALIGNED[center ? 'centre' : lang],
        runsLeftToRight(children) && { writingDirection: 'ltr' },
        { color: color ?? c.text },
        style,
      ]}
    >
      {inReadingOrder(children, lang)}
    </Text>
  )
}

/** Only whole texts can be marked: an element among the children keeps its own order. */
function inReadingOrder(children: ReactNode, lang: AppLang): ReactNode {
  const inOrder = (text: string) => (isRtl(lang) ? rtlParagraph(text, lang) : ltrParagraph(text))
  if (typeof children === 'string') return inOrder(children)
  const pieces = Array.isArray(children) ? Children.toArray(children) : []
  const isText = pieces.length > 0 && pieces.every(piece => typeof piece !== 'object')
  return isText ? inOrder(pieces.join('')) : children
}

/** A phone number, an address and a name of Latin letters keep their parts in place, also on a Persian page. */
const runsLeftToRight = (children: ReactNode) =>
  typeof children === 'string' && (isLatin(children) || isPhoneNumber(children))

const isLatin = (text: string) => /[A-Za-z]/.test(text) && !hasRtlLetter(text)
const isPhoneNumber = (text: string) => /^\+?[0-9۰-۹][0-9۰-۹ ()-]{6,}$/.test(text)

/** One line for phone numbers, serial numbers and ids: they read from left to right in Persian too. */
export function PhoneText({ style, ...text }: AppTextProps) {
  return <AppText {...text} numberOfLines={1} style={[{ writingDirection: 'ltr' }, style]} />
}
