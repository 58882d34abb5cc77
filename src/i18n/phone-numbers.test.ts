import { beforeAll, describe, expect, test, vi } from 'vitest'

/** The modules of a freshly started app with this application id. */
async function startApp(applicationId: string) {
  vi.resetModules()
  const { facts } = await import('@/platform')
  facts.applicationId = applicationId
  return import('./phone-numbers')
}

const isolated = (text: string) => `\u2066${text}\u2069`

describe('Iranian mobile numbers', () => {
  let phone: typeof import('./phone-numbers')
  beforeAll(async () => {
    phone = await startApp('app.zemi')
  })

  test.each(['۰۹۱۲۳۴۵۶۷۸۹', '09123456789', '+989123456789', '989123456789', '0912 345 6789', '٠٩١٢٣٤٥٦٧٨٩'])(
    '%s is one number',
    typed => {
      expect(phone.normalizePhoneNumber(typed)).toBe('989123456789')
      expect(phone.validatePhoneNumber(typed)).toBe(true)
      expect(phone.phoneNumberProblem(typed, true)).toBeNull()
      expect(phone.formatPhoneNumber(typed)).toBe(isolated('0912 345 6789'))
    },
  )

  test.each([
    ['0212345678', 'prefix', 'prefix'],
    ['0044 20 7946 0000', 'prefix', 'prefix'],
    ['+98 (0) 912 345 6789', 'prefix', 'prefix'],
    ['0912', null, 'length'],
    ['091234567890', 'length', 'length'],
    ['98', null, 'prefix'],
    ['0', null, 'prefix'],
    ['Sara', null, 'prefix'],
    ['  ', null, null],
  ])('%s: %s while typing, %s at the end', (typed, whileTyping, atTheEnd) => {
    expect(phone.validatePhoneNumber(typed)).toBe(false)
    expect(phone.phoneNumberProblem(typed, false)).toBe(whileTyping)
    expect(phone.phoneNumberProblem(typed, true)).toBe(atTheEnd)
    expect(phone.formatPhoneNumber(typed)).toBe(typed)
  })
})

describe('numbers with a country code', () => {
  let phone: typeof import('./phone-numbers')
  beforeAll(async () => {
    phone = await startApp('app.zemi.store')
  })

  test.each([
    ['09123456789', '989123456789', '+98 912 345 6789'],
    ['+98 (0) 912 345 6789', '989123456789', '+98 912 345 6789'],
    ['0098 912 345 6789', '989123456789', '+98 912 345 6789'],
    ['+44 20 7946 0000', '442079460000', '+442079460000'],
    ['0044 20 7946 0000', '442079460000', '+442079460000'],
    [isolated('+442079460000'), '442079460000', '+442079460000'],
  ])('%s is valid', (typed, stored, shown) => {
    expect(phone.normalizePhoneNumber(typed)).toBe(stored)
    expect(phone.validatePhoneNumber(typed)).toBe(true)
    expect(phone.phoneNumberProblem(typed, true)).toBeNull()
    expect(phone.formatPhoneNumber(typed)).toBe(isolated(shown))
    expect(phone.formatPhoneNumber(stored)).toBe(isolated(shown))
  })

  test.each([
    ['+0912', 'prefix', 'prefix'],
    ['+1 555 0100', null, 'length'],
    ['+1234567890123456', 'length', 'length'],
    ['00', null, 'prefix'],
    ['2079460000', 'prefix', 'prefix'],
  ])('%s: %s while typing, %s at the end', (typed, whileTyping, atTheEnd) => {
    expect(phone.validatePhoneNumber(typed)).toBe(false)
    expect(phone.phoneNumberProblem(typed, false)).toBe(whileTyping)
    expect(phone.phoneNumberProblem(typed, true)).toBe(atTheEnd)
  })

  test('a stored number has no blanks inside', () => {
    expect(['+442079460000', '442079460000', '+44 2079460000'].map(phone.isStoredPhoneNumber)).toEqual([
      true,
      true,
      false,
    ])
  })
})
