import { expect, test } from 'vitest'
import { bytesToHex, hexToBytes } from '@/lib/bytes'
import { derToRawSignature } from './der-signature'

const run = (byte: string, length: number) => byte.repeat(length)

test.each([
  [
    'a leading zero keeps r positive',
    `3045022100${run('f1', 32)}0220${run('22', 32)}`,
    `${run('f1', 32)}${run('22', 32)}`,
  ],
  [
    'short integers are padded',
    `30430220${run('11', 32)}021f${run('22', 31)}`,
    `${run('11', 32)}00${run('22', 31)}`,
  ],
  [
    'a long sequence length',
    `3081440220${run('11', 32)}0220${run('22', 32)}`,
    `${run('11', 32)}${run('22', 32)}`,
  ],
  ['zero', `3006020100020101`, `${run('00', 63)}01`],
])('a signature becomes 64 bytes: %s', (_, der, raw) => {
  expect(bytesToHex(derToRawSignature(hexToBytes(der)))).toBe(raw)
})

test.each([
  ['', 'bad DER: expected SEQUENCE'],
  ['3004030100', 'bad DER: expected INTEGER'],
  [`30230221${run('11', 33)}`, 'integer too large for P-256 field'],
])('refuses %s', (der, message) => {
  expect(() => derToRawSignature(hexToBytes(der))).toThrow(message)
})
