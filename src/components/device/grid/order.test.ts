import { expect, test } from 'vitest'
import { inOrder, laidOutAgain, moveTo, nearestSlot, nudged } from './order'

const KEYS = ['a', 'b', 'c', 'd']
const AS_LAID_OUT = [0, 1, 2, 3]

test.each([
  { item: 0, target: 3, order: 'bcda' },
  { item: 3, target: 1, order: 'adbc' },
  { item: 2, target: 2, order: 'abcd' },
])('item $item dragged to place $target gives $order', ({ item, target, order }) => {
  expect(inOrder(KEYS, moveTo(AS_LAID_OUT, item, target)).join('')).toBe(order)
})

test('a dragged item takes the nearest place that is laid out, of two equal ones the first', () => {
  const slot = (x: number) => ({ x, y: 0, width: 10, height: 10 })
  const slots = [slot(0), undefined, slot(20), slot(40)]
  expect(nearestSlot(slots, 15, 5)).toBe(0)
  expect(nearestSlot(slots, 16, 5)).toBe(2)
  expect(nearestSlot([undefined], 0, 0)).toBeUndefined()
})

test('a step moves an item by one place, and never past the ends', () => {
  expect(nudged(KEYS, 'c', -1)).toEqual(['a', 'c', 'b', 'd'])
  expect(nudged(KEYS, 'c', 1)).toEqual(['a', 'b', 'd', 'c'])
  expect(nudged(KEYS, 'a', -1)).toBeUndefined()
  expect(nudged(KEYS, 'd', 1)).toBeUndefined()
})

test.each([
  { items: 'the same ones', order: 'badc', arranging: true, keys: 'abcd' },
  { items: 'the same ones, which may be higher than others,', order: 'badc', arranging: false, keys: 'badc' },
  { items: 'one that came, and others', order: 'bade', arranging: true, keys: 'bade' },
])('$items in another order are laid out as $keys while arranging is $arranging', expected => {
  const order = [...expected.order]
  expect(laidOutAgain({ keys: KEYS, order: KEYS }, order, expected.arranging)).toEqual({
    keys: [...expected.keys],
    order,
  })
})

test('items in the same order are not laid out anew', () => {
  const first = { keys: KEYS, order: KEYS }
  expect(laidOutAgain(first, [...KEYS], false)).toBe(first)
})
