import { expect, test } from 'vitest'
import { bytesToBase64, hexToBytes } from '@/lib/bytes'
import { idFromBleName, isAdvertisedClaimed } from './lock-protocol'

test.each([
  ['Sorvand-A1B2C3D4', 'A1B2C3D4'],
  ['Sorvand-a1b2c3d45', undefined],
  ['sorvand-a1b2c3d4', undefined],
  [null, undefined],
])('the advertised name %s names hub %s', (name, id) => {
  expect(idFromBleName(name)).toBe(id)
})

test.each([
  ['ffff01', true],
  ['ffff00', false],
  ['ffff02', undefined],
  ['ffff0100', undefined],
  ['fffe01', undefined],
  ['', undefined],
])('manufacturer data %s: claimed is %s', (hex, claimed) => {
  expect(isAdvertisedClaimed(bytesToBase64(hexToBytes(hex)))).toBe(claimed)
})
