import { expect, test } from 'vitest'
import { failureFor, wifiFailure } from './failures'
import { heartbeatAdvanced } from './heartbeat'
import { judge, newWatch } from './judge'

/** An info text: state, then phase and stage of the last try; the hub has run for days. */
const info = (state: number, attempt?: string, uptime = 400_000) =>
  `|v7|f38|u${uptime}|w${state}${attempt ? `|x${attempt}.0.3.-61` : ''}|`

type Reading = [second: number, text: string]

/** What the last of these readings says. */
function last(firmware: number, before: string | undefined, readings: Reading[], isUnclear = false) {
  const watch = newWatch(0, before, isUnclear)
  return readings.map(([second, text]) => judge(watch, text, firmware, second * 1000)).at(-1)
}

test.each<[string, string | undefined, Reading[], object]>([
  ['still shows its old connection', info(3, '2.4'), [[1, info(3, '2.4')]], { kind: 'join' }],
  ['tries the network', info(3, '2.4'), [[2, info(1, '1.1')]], { kind: 'join' }],
  ['is on Wi-Fi', info(3, '2.4'), [[5, info(2, '1.3')]], { kind: 'server' }],
  [
    'has joined',
    info(3, '2.4'),
    [
      [5, info(2, '1.3')],
      [8, info(3, '2.4')],
    ],
    { kind: 'up', rssi: -61 },
  ],
  ['has joined unheard, from no network', info(0, '2.4'), [[9, info(3, '2.4')]], { kind: 'up', rssi: -61 }],
  [
    'has joined unheard, from another one',
    info(3, '2.4'),
    [[101, info(3, '2.4')]],
    { kind: 'up', rssi: -61 },
  ],
  ['has failed unheard', info(3, '2.4'), [[9, info(3, '3.1')]], { kind: 'failed' }],
  ['shows an older failure', info(0, '3.1'), [[9, info(1, '3.1')]], { kind: 'join' }],
  ['has started anew', info(0, '3.1'), [[30, info(1, '3.1', 20)]], { kind: 'failed' }],
  ['never begins', info(0, '3.1'), [[101, info(1, '3.1')]], { kind: 'failed', timedOut: 'join' }],
  [
    'is refused by the server',
    info(0),
    [
      [9, info(1, '1.1')],
      [12, info(2, '2.5')],
    ],
    { kind: 'refused' },
  ],
  [
    'never reaches the server',
    info(0),
    [
      [9, info(1, '1.1')],
      [146, info(2, '2.4')],
    ],
    { kind: 'failed', timedOut: 'server' },
  ],
  ['has switched its Wi-Fi off', info(3, '2.4'), [[9, info(4, '2.4')]], { kind: 'suspended' }],
  ['still has its Wi-Fi off for a moment', info(4, '2.4'), [[1, info(4, '2.4')]], { kind: 'join' }],
  ['keeps its Wi-Fi off', info(4, '2.4'), [[101, info(4, '2.4')]], { kind: 'suspended' }],
])('a hub that %s', (_, before, readings, verdict) => {
  expect(last(38, before, readings)).toMatchObject(verdict)
})

test.each<[string, string | undefined, Reading[], object]>([
  ['still shows its old connection', info(3), [[5, info(3)]], { kind: 'join' }],
  [
    'has joined',
    info(3),
    [
      [5, info(1)],
      [9, info(3)],
    ],
    { kind: 'up', rssi: 0 },
  ],
  ['has joined unheard', info(1), [[9, info(3)]], { kind: 'up', rssi: 0 }],
  ['takes too long', info(0), [[61, info(1)]], { kind: 'failed', timedOut: 'join' }],
  ['keeps its Wi-Fi off', info(4), [[61, info(4)]], { kind: 'suspended' }],
  [
    'finds no server',
    info(0),
    [
      [10, info(2)],
      [56, info(2)],
    ],
    { kind: 'failed', timedOut: 'server' },
  ],
  ['carries a record that means nothing yet', info(0), [[9, info(1, '3.1')]], { kind: 'join' }],
])('an older hub that %s', (_, before, readings, verdict) => {
  expect(last(25, before, readings)).toMatchObject(verdict)
})

test.each<[string, firmware: number, string | undefined, Reading, object]>([
  ['shows what it did before', 38, info(3, '2.4'), [7, info(3, '2.4')], { kind: 'join' }],
  ['goes on showing that', 38, info(3, '2.4'), [9, info(3, '2.4')], { kind: 'idle' }],
  ['has lost its old network', 38, info(3, '2.4'), [9, info(1, '2.4')], { kind: 'idle' }],
  ['tries a network', 38, info(3, '2.4'), [9, info(1, '1.1')], { kind: 'join' }],
  ['was never in a network, and is now', 38, info(0), [9, info(3, '2.4')], { kind: 'up', rssi: -61 }],
  ['is connected, and was not heard before', 38, undefined, [101, info(3, '2.4')], { kind: 'idle' }],
  ['is old, and still connected', 25, info(3), [61, info(3)], { kind: 'idle' }],
  ['is old, and joins', 25, info(3), [9, info(1)], { kind: 'join' }],
])('a hub that may have got no network and %s', (_, firmware, before, reading, verdict) => {
  expect(last(firmware, before, [reading], true)).toEqual(verdict)
})

test.each([
  [1, 15, -75, true, 'weak'],
  [1, 15, -70, true, 'password'],
  [1, 15, undefined, true, 'passwordOrWeak'],
  [1, 201, -50, true, 'notFound'],
  [1, 203, -50, true, 'weak'],
  [1, 3, -50, true, 'couldntJoin'],
  [2, 0, -50, true, 'dhcp'],
  [3, 0, -50, true, 'noInternet'],
  [4, 0, -50, true, 'blocked'],
  [4, 0, -50, false, 'serverDown'],
  [5, 0, -50, true, 'refused'],
])('stage %i with code %i at %s dBm, server reachable: %s, means %s', (stage, code, rssi, reachable, key) => {
  expect(wifiFailure({ phase: 3, stage, code, fails: 1, rssi: 0 }, rssi, reachable)).toBe(key)
})

test('what took too long is told as that, and a heartbeat counts only when it is newer', () => {
  expect(failureFor({ kind: 'failed', timedOut: 'server' }, -50, true)).toBe('noServer')
  expect(failureFor({ kind: 'failed', timedOut: 'join' }, -50, true)).toBe('couldntJoin')
  const [then, now] = ['2026-03-01T10:00:00Z', '2026-03-01T10:00:30Z']
  expect([
    heartbeatAdvanced(null, now),
    heartbeatAdvanced(then, now),
    heartbeatAdvanced(now, now),
    heartbeatAdvanced(then, null),
    heartbeatAdvanced('never', now),
  ]).toEqual([true, true, false, false, false])
})
