import { expect, test } from 'vitest'
import { testDoor, testHub } from '../records/test-hub'
import {
  checkRadioForm,
  cleanCodeInput,
  cleanPeriodInput,
  letterOf,
  type RadioFormCheck,
  radioResultMessage,
  showTransmitterRow,
  transmitterButtons,
} from './radio-form'

test('a button is listed for its gate, for the code on the hub and for a saved one', () => {
  const buttons = [
    { action: 1, role: 'open' },
    { action: 2, role: 'close' },
    { action: 3, role: 'stop' },
  ]
  const doors = testHub({
    endpoints: [
      testDoor(7, 'parking', 1, { buttons }),
      testDoor(8, 'parking', 2),
      testDoor(9, 'parking', 2),
      testDoor(10, 'entrance', 0),
    ],
  }).endpoints
  const rows = transmitterButtons(doors, { 4: 'ab' }, 0b0001)
  expect(rows.map(({ action, door, on }) => [action, door?.endpointId, on])).toEqual([
    [1, 7, true],
    [2, 8, false], // its own button, not the second one of gate 7
    [3, 7, false],
    [4, undefined, false],
  ])
  expect([showTransmitterRow([], 0), showTransmitterRow([], 4), showTransmitterRow(doors, 0)]).toEqual([
    false,
    true,
    true,
  ])
})

test.each([
  [cleanCodeInput, ' 0x1a2b3c4', '1A2B3C'],
  [cleanCodeInput, '00x12', '0012'],
  [cleanCodeInput, '۱۲ab', '12AB'],
  [cleanPeriodInput, '۳۵۰', '350'],
  [cleanPeriodInput, '1.200', '120'],
])('while typing, %o makes of "%s" "%s"', (clean, typed, shown) => expect(clean(typed)).toBe(shown))

test.each<[string, string, RadioFormCheck]>([
  ['0xAB', '350', { ok: true, code: 'ab', t: 350 }],
  [' 00A1 ', '0150', { ok: true, code: '00a1', t: 150 }],
  ['ab', '۸۰۰', { ok: true, code: 'ab', t: 800 }],
  ['0', '1', { ok: false, field: 'code' }],
  ['', '350', { ok: false, field: 'code' }],
  ['ab', '149', { ok: false, field: 'period' }],
  ['ab', '801', { ok: false, field: 'period' }],
  ['ab', '', { ok: false, field: 'period' }],
  ['ab', '35.0', { ok: false, field: 'period' }],
])('code "%s" with period "%s"', (code, period, verdict) =>
  expect(checkRadioForm(code, period)).toEqual(verdict),
)

test('each result has its message, for saving and for clearing', () => {
  expect(radioResultMessage('lock-only', true)).toBe('doors.radioClearLockOnly')
  expect(radioResultMessage('failed', false)).toBe('doors.radioFailed')
  expect(radioResultMessage('needs-pin', false)).toBeUndefined()
  expect([0, 1, 4, 5].map(letterOf)).toEqual(['', 'A', 'D', ''])
})
