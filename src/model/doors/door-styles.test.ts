import { expect, test } from 'vitest'
import { type DoorStyle, doorStyleFromDto, withOption, wordFamily } from './door-styles'

test.each([
  {
    raw: { type: 'door', leaves: 2, opens: 'out', side: 'left' },
    style: { type: 'door', leaves: 2, opens: 'out' },
  },
  { raw: { type: 'door', leaves: 1, opens: 'in' }, style: undefined },
  { raw: { type: 'sliding', side: 'both' }, style: undefined },
  { raw: { type: 'sliding', side: 'left', leaves: 2 }, style: { type: 'sliding', side: 'left' } },
  { raw: { type: 'shutter', side: 'left' }, style: { type: 'shutter' } },
  { raw: ['shutter'], style: undefined },
])('the style $raw reads as $style', ({ raw, style }) => {
  expect(doorStyleFromDto(raw)).toEqual(style)
})

test('an option changes what depends on it, and a wrong one gives the default', () => {
  const door: DoorStyle = { type: 'door', leaves: 1, opens: 'out', side: 'right' }
  expect(withOption(door, { leaves: 2 })).toEqual({ type: 'door', leaves: 2, opens: 'out' })
  expect(withOption({ type: 'swing', leaves: 2, opens: 'in' }, { leaves: 1 }).side).toBe('left')
  expect(withOption(door, { side: 'both' })).toEqual({ type: 'door', leaves: 1, opens: 'in', side: 'left' })
})

test.each([
  { endpoint: { kind: 'entrance', place: 'shop' }, words: 'updown' },
  { endpoint: { kind: 'parking' }, words: 'openclose' },
  { endpoint: { kind: 'entrance' }, words: 'lock' },
  { endpoint: { kind: 'entrance', style: { type: 'barrier' } }, words: 'updown' },
] as const)('$endpoint speaks in $words words', ({ endpoint, words }) => {
  expect(wordFamily(endpoint)).toBe(words)
})
