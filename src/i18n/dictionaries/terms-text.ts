import { inDigits } from '../digits'
import type { AppLang } from '../language'
import { appstoreSections, type Both, type List, type Section, standardSections } from './terms-sections'

const LETTERS = {
  en: ['a', 'b', 'c', 'd', 'e', 'f', 'g', 'h'],
  fa: ['الف', 'ب', 'پ', 'ت', 'ث', 'ج', 'چ', 'ح'],
}

const listed = ({ items, lettered }: List, lang: AppLang) =>
  items.map((item, at) => `- ${lettered ? `${LETTERS[lang][at]}) ` : ''}${item[lang]}`).join('\n')

function numbered(sections: Section[], lang: AppLang): string {
  const paragraphs = sections.flatMap(({ title, lead, clauses }, index) => {
    const section = index + 1
    let clause = 0
    return [
      inDigits(`## ${section}. `, lang) + title[lang],
      ...(lead ? [lead[lang]] : []),
      ...clauses.map(one =>
        'items' in one ? listed(one, lang) : inDigits(`${section}.${++clause}. `, lang) + one[lang],
      ),
    ]
  })
  return paragraphs.join('\n\n')
}

const inBoth = (sections: Section[]): Both => ({
  en: numbered(sections, 'en'),
  fa: numbered(sections, 'fa'),
})

/** Paragraphs, parted by a blank line; "## " begins a heading and "- " each item of a list. */
export const TERMS_TEXT = inBoth(standardSections)
export const TERMS_TEXT_APPSTORE = inBoth(appstoreSections)

export const TERMS_UPDATED: Both = {
  en: 'Last updated: 16 November 2026',
  fa: 'آخرین به‌روزرسانی: ۲۵ آبان ۱۴۰۵',
}
export const TERMS_UPDATED_APPSTORE = TERMS_UPDATED
