import { beforeEach, expect, test } from 'vitest'
import { useLangStore } from './language'
import { validatePassword } from './password-rule'

beforeEach(() => useLangStore.setState({ lang: 'en' }))

test.each([
  ['1234567', 'Choose a password with at least 8 characters'],
  ['12345678', "Choose a password that isn't all numbers"],
  ['۱۲۳۴۵۶۷۸', null],
  ['a2345678', null],
])('password %s', (password, problem) => {
  expect(validatePassword(password)).toBe(problem)
})
