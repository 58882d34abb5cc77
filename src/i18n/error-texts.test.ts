import { AxiosError, AxiosHeaders } from 'axios'
import { beforeEach, expect, test } from 'vitest'
import { apiErrorMessage } from './error-texts'
import { type AppLang, useLangStore } from './language'

beforeEach(() => useLangStore.setState({ lang: 'en' }))

const config = { headers: new AxiosHeaders() }
const answered = (status: number, data?: unknown) =>
  new AxiosError('refused', undefined, config, {}, { status, data, statusText: '', headers: {}, config })
const unanswered = (code?: string) => new AxiosError('failed', code, config, {})

test.each<[string, unknown, AppLang, string]>([
  [
    'a known code',
    { error: 'code_limit' },
    'en',
    'This keypad already has 32 codes, the most it can hold. Remove one first.',
  ],
  ['a known code', { error: 'button_taken' }, 'fa', 'این دکمهٔ ریموت برای درِ دیگری تنظیم شده است.'],
  ['`error` before `detail`', { detail: 'No.', error: 'Yes.' }, 'en', 'Yes.'],
  ['messages of a field', { status: 4, phone: ['Taken.', 'Odd.'] }, 'en', 'Taken.'],
  ['messages of a field', { phone: ['Taken.'] }, 'fa', 'fallback'],
  ['an empty text', { error: '', detail: 'No.' }, 'en', 'fallback'],
  ['an error page', '<html>Bad gateway</html>', 'en', 'fallback'],
  ['no body', undefined, 'en', 'fallback'],
  ['a word that every object knows', { error: 'constructor' }, 'fa', 'fallback'],
])('%s: %j in %s', (_, body, lang, text) => {
  useLangStore.setState({ lang })
  expect(apiErrorMessage(answered(400, body), 'fallback')).toBe(text)
})

test('a failure without an answer gives the fallback', () => {
  expect(apiErrorMessage(unanswered(), 'fallback')).toBe('fallback')
  expect(apiErrorMessage(undefined, 'fallback')).toBe('fallback')
})
