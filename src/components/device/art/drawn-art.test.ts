import { expect, test } from 'vitest'
import type { DoorObservation } from '@/model/door-state/door-observation'
import type { DoorStyle } from '@/model/doors/door-styles'
import { type DrawnArt, type DrawnEndpoint, drawnArt } from './drawn-art'

const NOW = 1_800_000_000_000
const entrance: DrawnEndpoint = { kind: 'entrance', action: 0 }
const gate: DrawnEndpoint = { kind: 'parking', action: 1, doorContact: true }
const shutter: DoorStyle = { type: 'shutter' }
const open: DoorObservation = { paired: true, open: true, live: true, observedAt: NOW }

const closed = { ...open, open: false }
const picture = undefined

test.each<[string, DrawnEndpoint, DoorObservation | undefined, DrawnArt | undefined]>([
  ['a watched door', entrance, open, { kind: 'door', position: 'open', dimmed: false }],
  ['a watched gate', gate, closed, { kind: 'garage', position: 'closed', dimmed: false }],
  [
    'a watched shop',
    { ...entrance, place: 'shop' },
    open,
    { kind: 'garage', position: 'open', dimmed: false },
  ],
  ['a door without a sensor', entrance, { ...open, paired: false }, picture],
  ['a door that was never read', entrance, undefined, picture],
  ['a door whose sensor watches another one', { ...entrance, doorContact: false }, open, picture],
  [
    'a photo, whatever the style',
    { ...entrance, imageUrl: 'https://x/a.jpg', style: shutter },
    open,
    picture,
  ],
  ['a car', { kind: 'car', action: 0, style: shutter }, open, picture],
  [
    'an old reading',
    entrance,
    { ...open, live: false, lastKnown: 'phone' },
    { kind: 'door', position: 'open', dimmed: true },
  ],
  [
    'a silent sensor',
    { ...gate, style: shutter },
    { ...open, silent: true },
    { kind: 'door', style: shutter, position: 'unknown', dimmed: true },
  ],
  [
    'a style without a sensor',
    { ...gate, doorContact: false, style: shutter },
    open,
    { kind: 'door', style: shutter, position: 'closed', dimmed: false, still: true },
  ],
])('%s', (_, endpoint, observation, art) => {
  expect(drawnArt(endpoint, observation, NOW)).toEqual(art)
})
