import { expect, test } from 'vitest'
import { initial, paletteIndex } from './name-mark'

test.each([
  ['Sara', 'S'],
  ['sara', 's'],
  ['\u200f علی', 'ع'],
  ['😀 Ali', '😀'],
  ['+98 912', undefined],
  ['۰۹۱۲', undefined],
  ['', undefined],
])('the avatar of "%s" shows %s', (name, letter) => {
  expect(initial(name)).toBe(letter)
})

test.each([
  ['abc', 0],
  ['Tenant', 4],
  ['', 0],
])('"%s" has colour %i of six', (name, index) => {
  expect(paletteIndex(name, 6)).toBe(index)
})
