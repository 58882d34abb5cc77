import { expect, test } from 'vitest'
import { base64ToBytes, bytesToBase64, hexToBytes, utf8Bytes } from './bytes'

test.each([
  ['', ''],
  ['00', 'AA=='],
  ['ffff', '//8='],
  ['fbefbe', '++++'],
  ['00010203', 'AAECAw=='],
])('hex %s is Base64 "%s"', (hex, text) => {
  expect(bytesToBase64(hexToBytes(hex))).toBe(text)
  expect(base64ToBytes(text)).toEqual(hexToBytes(hex))
})

test.each([
  ['a line break in the middle', 'AAEC\r\nAw==', '00010203'],
  ['no padding', 'AAECAw', '00010203'],
  ['a single character', 'A', ''],
  ['the URL-safe alphabet, whose own characters are lost', '-_8=', ''],
])('Base64 with %s', (_, text, hex) => {
  expect(base64ToBytes(text)).toEqual(hexToBytes(hex))
})

test('hexadecimal text is trimmed and checked', () => {
  expect(hexToBytes(' 0aFF\n')).toEqual(Uint8Array.of(10, 255))
  for (const bad of ['abc', '0x', 'zz']) expect(() => hexToBytes(bad)).toThrow('bad hex')
})

test('text becomes UTF-8', () => {
  expect(utf8Bytes('خانه')).toHaveLength(8)
  expect(utf8Bytes('🔑')).toHaveLength(4)
})
