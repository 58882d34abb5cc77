import { expect, test } from 'vitest'
import { toAsciiDigits } from './ascii-digits'

test('digits of all three keyboards are folded, and nothing else', () => {
  expect(toAsciiDigits('۰۱۲۳۴۵۶۷۸۹ ٠١٢٣٤٥٦٧٨٩ 7-خ')).toBe('0123456789 0123456789 7-خ')
  expect(toAsciiDigits(null)).toBe('')
})
