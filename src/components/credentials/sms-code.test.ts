import { AxiosError } from 'axios'
import { expect, test } from 'vitest'
import { codeFailure, codeInMessage } from './sms-code'

test.each([
  ['lost', new AxiosError('lost', 'ERR_NETWORK'), 'login.error.network'],
  ['refused', { response: { status: 400 } }, 'signup.error.invalidCode'],
  ['answered by a maintenance page', new AxiosError('a page', 'ERR_BAD_RESPONSE'), 'login.error.server'],
  ['failed', { response: { status: 503 } }, 'login.error.server'],
])('a code that was %s', (_, failure, text) => {
  expect(codeFailure(failure)).toBe(text)
})

test.each([
  ['Zemi: your code is 12345', '12345'],
  ['کد ورود شما: ۵۴۳۲۱', '54321'],
  ['Order 1234567 is on its way', '12345'],
  ['Call 1234 or 5678', undefined],
])('the code in "%s"', (message, code) => {
  expect(codeInMessage(message)).toBe(code)
})
