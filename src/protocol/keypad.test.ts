import { expect, test } from 'vitest'
import { hexToBytes } from '@/lib/bytes'
import {
  keypadIdFromBleName,
  keypadIdFromPubkey,
  keypadPinsMtuWanted,
  parseKeypadInfo,
  parsePinBlobHeader,
  planKeypadPinChunks,
} from './keypad'

test.each([
  ['Zemi-KP-1a2b3c4d', '1A2B3C4D'],
  ['zemi-KP-1a2b3c4d', undefined],
  ['Zemi-KP-1a2b3c4', undefined],
  ['Zemi-KP-1a2b3c4d5', undefined],
  ['Sorvand-1a2b3c4d', undefined],
])('the name %s tells the id %s', (name, id) => {
  expect(keypadIdFromBleName(name)).toBe(id)
})

test('the id of a keypad follows from its key', () => {
  // The generator of the curve.
  const key = hexToBytes(
    '046b17d1f2e12c4247f8bce6e563a440f277037d812deb33a0f4a13945d898c2964fe342e2fe1a7f9b8ee7eb4a7c0f9e162bce33576b315ececbb6406837bf51f5',
  )
  expect(keypadIdFromPubkey(key)).toBe('698BEA63')
  expect(keypadIdFromPubkey(key.subarray(1))).toBeUndefined()
  expect(keypadIdFromPubkey(key.subarray(0, 64))).toBeUndefined()
})

const KEYPAD = { fw: 4, keypadId: '1A2B3C4D', pinVersion: 0, count: 0, clock: 0, clockSet: true }

test.each([
  [' KP|f4|1a2b3c4d ', KEYPAD],
  [
    'KP|f4|1a2b3c4d|v7|n3||l40d3e521|t1772359200|c0|z9|v8',
    { ...KEYPAD, pinVersion: 8, count: 3, lockId: '40D3E521', clock: 1772359200, clockSet: false },
  ],
  ['KP|f4|1a2b3c4d|vx|l40d3|c', KEYPAD],
  ['KP|f4', undefined],
  ['KP|4|1a2b3c4d', undefined],
  ['KP|f4|1a2b3c4', undefined],
  ['|v7|f38', undefined],
])('%s', (text, info) => {
  expect(parseKeypadInfo(text)).toEqual(info)
})

/** For keypad 1A2B3C4D, version 258. */
function pinBlob(count: number, length = 25 + 25 * count + 64) {
  const blob = new Uint8Array(length)
  blob.set(new TextEncoder().encode('1a2b3c4d'))
  blob.set([0, 0, 1, 2], 8)
  blob[24] = count
  return blob
}

test.each([
  ['no codes', pinBlob(0), { keypadId: '1A2B3C4D', version: 258 }],
  ['32 codes', pinBlob(32), { keypadId: '1A2B3C4D', version: 258 }],
  ['a byte too few', pinBlob(0, 88), undefined],
  ['another count than it says', pinBlob(2, 114), undefined],
  ['no keypad', new Uint8Array(89), undefined],
])('a blob with %s', (_, blob, header) => {
  expect(parsePinBlobHeader(blob)).toEqual(header)
})

test('a blob takes one write where the link allows it', () => {
  expect(planKeypadPinChunks(pinBlob(1), keypadPinsMtuWanted(114))).toHaveLength(1)
  expect(planKeypadPinChunks(pinBlob(32), keypadPinsMtuWanted(889)).map(chunk => chunk[0])).toEqual([5, 5])
})
