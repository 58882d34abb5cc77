import { expect, test } from 'vitest'
import { bytesToHex } from '@/lib/bytes'
import {
  actuatorGuardMs,
  buildBleCmd,
  buildBrokerCmd,
  buildRfCmd,
  buildRfSetCmd,
  buildWifiCmd,
  carCmd,
  isCarAction,
  isKept,
  parseRfCode,
} from './lock-protocol'

test.each([
  ['the main relay', buildBleCmd(0, 500), '0001f4800000'],
  ['a burst', buildBleCmd(0, 500, 0, 0, 3, 500), '0001f48000000301f4'],
  ['a burst of too many pulses', buildBleCmd(1, 500, 0, 0, 12, 800), '0101f48000000a0320'],
  ['one pulse with a gap', buildBleCmd(1, 500, 0, 0, 1, 800), '0101f4800000'],
  ['a Wi-Fi network', buildWifiCmd('ab', 'خ'), '080000800000026162d8ae'],
  ['no Wi-Fi network', buildWifiCmd('', 'secret'), '080000800000'],
  ['a broker password', buildBrokerCmd('pw'), '0900008000007077'],
  ['a radio code with its default period', buildRfCmd('0xA1B2C3'), '0c015e0aa1b2c30000'],
  ['a radio code that is none', buildRfCmd('zz', 90.4, 99), '0c0064280000000000'],
  ['learning a radio code', buildRfSetCmd(1, ' 0Xff '), '1101015e0000ff0000'],
  ['clearing a radio code', buildRfSetCmd(2, null, 9), '110200000000000000'],
  ['opening a car', carCmd({ action: 10, config: { pulseMs: 20_000 } }, 'open'), '0a3a98800000'],
  ['closing a car', carCmd({ action: 10, config: { pulseMs: 50 } }, 'close'), '000064800000'],
  ['closing a car by strobe', carCmd({ action: 11 }, 'close'), '0a01f4800000'],
  [
    'closing a car by radio',
    carCmd({ action: 12, config: { rf: { lock: 'ff', t: 400 } } }, 'close'),
    '0c01900a0000ff0000',
  ],
])('the bytes for %s', (_, command, hex) => {
  expect(bytesToHex(command)).toBe(hex)
})

test.each([
  [() => buildWifiCmd('x'.repeat(33), ''), 'wifi: too long'],
  [() => buildWifiCmd('', 'خ'.repeat(32)), 'wifi: too long'],
  [() => buildBrokerCmd('x'.repeat(65)), 'broker: too long'],
  [() => buildRfSetCmd(0, null), 'rf: button'],
  [() => buildRfSetCmd(1, '0x00'), 'rf: code'],
  [() => buildRfSetCmd(1, '1234567'), 'rf: code'],
  [() => buildRfSetCmd(1, 'ff', 100), 'rf: period'],
])('%s is refused', (build, message) => {
  expect(build).toThrow(message)
})

test('an output whose number comes as text drives no car: "Lock" would open it', () => {
  expect(isCarAction('10' as never)).toBe(false)
})

test('a hub is told twice to forget its network, and never to join one', () => {
  const told = [buildWifiCmd('', ''), buildBrokerCmd('pw'), buildRfSetCmd(1, null), buildRfSetCmd(1, 'ff')]
  expect(told.map(isKept)).toEqual([true, true, true, true])
  expect([buildWifiCmd('a', ''), buildRfCmd('ff'), buildBleCmd(0, 500)].some(isKept)).toBe(false)
})

test('the longest Wi-Fi name and password pass', () => {
  expect(buildWifiCmd('x'.repeat(32), 'y'.repeat(63))).toHaveLength(102)
})

test.each([
  ['', undefined],
  ['0X00fF', 255],
  ['ffffff', 0xffffff],
  ['0', undefined],
  ['fg', undefined],
])('radio code "%s"', (text, code) => {
  expect(parseRfCode(text)).toBe(code)
})

test.each([
  ['no command', undefined, 1100],
  ['the main relay', buildBleCmd(0, 500), 600],
  ['the main relay with its default pulse', buildBleCmd(0), 1100],
  ['a short press of a button', buildBleCmd(1, 500), 2000],
  ['a long press of a button', buildBleCmd(2, 3000), 3100],
  ['a burst', buildBleCmd(2, 1000, 0, 0, 3, 500), 4100],
  ['the longest burst', buildBleCmd(0, 15_000, 0, 0, 10, 5000), 195_100],
  ['the select strobe', buildBleCmd(11, 500), 700],
  ['a radio code', buildRfCmd('ff'), 748],
  ['a command that moves nothing', buildBleCmd(5), 0],
])('%s keeps the hub busy', (_, command, ms) => {
  expect(actuatorGuardMs(command)).toBe(ms)
})
