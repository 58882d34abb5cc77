import { expect, test } from 'vitest'
import { TERMS_TEXT, TERMS_TEXT_APPSTORE } from './terms-text'

const sections = (text: string) => text.split(/(?:^|\n\n)## /).slice(1)

test.each([
  ['the terms', TERMS_TEXT, [3, 4, 4, 7, 5, 6, 5, 4, 3, 3, 4, 1, 1, 4, 1, 1, 3, 2]],
  ['those of the app store', TERMS_TEXT_APPSTORE, [3, 4, 4, 7, 5, 4, 4, 3, 3, 4, 1, 1, 4, 1, 1, 1]],
])('%s have the same sections and paragraphs in both languages', (_, { en, fa }, paragraphs) => {
  for (const text of [en, fa]) {
    expect(sections(text).map(section => section.split('\n\n').length - 1)).toEqual(paragraphs)
  }
})

test('clauses carry the number of their section, lists letters or none', () => {
  expect(sections(TERMS_TEXT.en)[10]).toMatch(
    /^11\. .+\n\n11\.1\. .+\n\n- a\) .+(\n- [b-h]\) .+){7}\n\n11\.2\. .+\n\n11\.3\. .+$/,
  )
  expect(sections(TERMS_TEXT.fa)[9]).toMatch(/^۱۰\. .+\n\n۱۰\.۱\. .+\n\n- .+(\n- .+){4}\n\n۱۰\.۲\. .+$/)
})

test('the terms of the app store promise nothing that only the others hold', () => {
  expect(TERMS_TEXT_APPSTORE.en).not.toMatch(/warranty|Iran|refund|partner|location/i)
  expect(TERMS_TEXT_APPSTORE.fa).not.toMatch(/گارانتی|ایران|همکار|موقعیت مکانی/)
})
