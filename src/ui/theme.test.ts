import { expect, test } from 'vitest'
import { scale } from './screen-scale'
import { glow } from './theme'

test.each([
  ['#0968FE', '0px 6px 20px rgba(9,104,254,0.18)'],
  ['rgba(9,104,254,0.28)', '0px 6px 20px rgba(9,104,254,0.28)'],
])('%s glows as "%s"', (color, boxShadow) => {
  expect(glow(color)).toEqual({ boxShadow })
})

test.each([
  [52, 390, 52],
  [52, 320, 44],
  [52, 412, 55],
  [52, 600, 68],
  [150, 320, 128],
])('a picture of %i is on a screen of %i as wide as %i', (size, width, scaled) => {
  expect(scale(size, width)).toBe(scaled)
})
