import { expect, test } from 'vitest'
import { type DoorTestEvent, nextTestState, UNTESTED } from './door-test'

const start = { type: 'start' } as const
const accepted = { type: 'sent', outcome: 'accepted' } as const
const yes = { type: 'answer', opened: true } as const
const no = { type: 'answer', opened: false } as const

test.each<{ name: string; events: DoorTestEvent[]; phase: string; tries?: number }>([
  { name: 'a command that went out', events: [start, accepted], phase: 'asked' },
  {
    name: 'one that may have gone out',
    events: [start, { type: 'sent', outcome: 'outcome-unknown' }],
    phase: 'asked',
  },
  { name: 'one that was refused', events: [start, { type: 'sent', outcome: 'rejected' }], phase: 'idle' },
  { name: 'a door that opened', events: [start, accepted, yes], phase: 'ok' },
  {
    name: 'a door that stayed shut twice',
    events: [start, accepted, no, start, start, accepted, no],
    phase: 'no',
    tries: 2,
  },
  { name: 'an answer that nobody asked for', events: [no, accepted], phase: 'idle' },
  { name: 'a fresh start', events: [start, accepted, no, { type: 'reset' }], phase: 'idle' },
])('$name leads to "$phase"', ({ events, phase, tries = 0 }) => {
  expect(events.reduce(nextTestState, UNTESTED)).toEqual({ phase, tries })
})
