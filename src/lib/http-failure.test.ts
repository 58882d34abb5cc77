import { AxiosError, AxiosHeaders, CanceledError } from 'axios'
import { expect, test } from 'vitest'
import { isNetworkError, isOutOfReach } from './http-failure'

const config = { headers: new AxiosHeaders() }
const answered = (status: number, data: unknown = {}) =>
  new AxiosError('refused', undefined, config, {}, { status, data, statusText: '', headers: {}, config })
const unanswered = (code?: string) => new AxiosError('failed', code, config, {})

test.each([
  ['time-out', unanswered('ECONNABORTED'), true],
  ['no network', unanswered('ERR_NETWORK'), true],
  ['an unknown failure of a sent request', unanswered(), true],
  ['answer 500', answered(500), false],
  ['cancelled', new CanceledError(), false],
  ['a mistake of the app', new TypeError('undefined is not a function'), false],
  ['nothing', null, false],
])('no answer from the server: %s', (_, failure, expected) => {
  expect(isNetworkError(failure)).toBe(expected)
})

test('a server that couldn’t send its SMS is in reach, one behind a page isn’t', () => {
  expect(isOutOfReach(answered(502, { error: 'sms_failed' }))).toBe(false)
  expect(isOutOfReach(answered(403, '<html>Forbidden</html>'))).toBe(true)
})
