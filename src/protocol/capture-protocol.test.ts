import { expect, test } from 'vitest'
import { buildCaptureSendCmd, parseCapturePayload } from './capture-protocol'

test.each([
  {
    sent: '{"e":"code","code":"0x1a2b","t":349.6,"mhz":"433.92"}',
    event: { kind: 'code', code: '001A2B', t: 350, band: 433, rssi: -100, seq: 0 },
  },
  { sent: '{"e":"code","code":"ff","t":800.4,"mhz":315}', event: { t: 800, band: 315 } },
  { sent: '{"e":"code","code":"ff","t":800.5}' },
  { sent: '{"e":"code","code":"ff","t":149.4}' },
  { sent: '{"e":"code","code":"000000","t":350}' },
  { sent: '{"e":"code","code":"1000000","t":350}' },
  { sent: '{"e":"code","code":255,"t":350}' },
  { sent: '{"e":"sent","code":"ff","t":5000}', event: { kind: 'sent', t: 5000, frames: 0 } },
  { sent: '{"e":"non_ev1527","mhz":"315.00"}', event: { kind: 'non_ev1527', band: 315, edges: 0 } },
  { sent: ' {"e":"status","ok":"true"}\n', event: { kind: 'status', ok: false, rssi: -127, t: 0 } },
  { sent: '{"e":"err"}', event: { kind: 'err', msg: 'unknown' } },
  { sent: '{"e":"ping"}' },
  { sent: '[{"e":"err"}]' },
  { sent: '{"e":"err"' },
  { sent: '' },
])('$sent is read as $event.kind', ({ sent, event }) => {
  if (event) expect(parseCapturePayload(sent)).toMatchObject(event)
  else expect(parseCapturePayload(sent)).toBeUndefined()
})

test.each([
  ['abcd', 350, undefined, 'send 00ABCD 350 8'],
  ['abcd', 149.5, 2, 'send 00ABCD 150 4'],
  ['abcd', 350, 25, 'send 00ABCD 350 20'],
  ['abcd', 801, 8, undefined],
  ['1000000', 350, 8, undefined],
])('%s with %f µs, %s times: %s', (code, t, repeats, command) => {
  expect(buildCaptureSendCmd(code, t, repeats)).toBe(command)
})
