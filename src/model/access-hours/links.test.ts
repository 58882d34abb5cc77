import { expect, test } from 'vitest'
import { diffHours, hasNewHours, inviteHours, resolveDoor, setApart, setSameAs } from './links'
import type { AccessHours } from './types'

const day = { days: 31, start: 540, end: 1020 }
const night = { days: 127, start: 1380, end: 420 }
const doors = ['1', '2', '3']

/** Door 2 follows door 1; door 3 has hours of its own. */
const hours: AccessHours = { '1': [day], '2': { same_as: '1' }, '3': [night] }

test.each<[string, string, AccessHours]>([
  ['1', '3', { '1': { same_as: '3' }, '2': { same_as: '3' }, '3': [night] }],
  ['3', '2', { '1': [day], '2': { same_as: '1' }, '3': { same_as: '1' } }],
  ['1', '2', hours],
  ['1', '9', hours],
])('door %s takes the hours of door %s, and no link points at a link', (door, target, expected) => {
  expect(setSameAs(hours, door, target, doors)).toEqual(expected)
})

test('a door without hours can be followed only when it is known to exist', () => {
  expect(setSameAs({ '1': [day] }, '1', '2', doors)).toEqual({ '1': { same_as: '2' }, '2': [] })
  expect(setSameAs({ '1': [day] }, '1', '2')).toEqual({ '1': [day] })
})

test('a door that is set apart keeps the hours it followed and stops following', () => {
  const apart = setApart(hours, '2')
  expect(apart['2']).toEqual([day])
  expect(resolveDoor(setSameAs(apart, '1', '3', doors), '2')).toEqual([day])
})

test.each<[AccessHours, string[], AccessHours]>([
  [hours, ['2'], { '2': [day] }],
  [hours, ['1', '2'], { '1': [day], '2': { same_as: '1' } }],
  [{ '2': { same_as: '1' } }, ['1', '2'], { '1': [], '2': { same_as: '1' } }],
  [{ '1': [], '2': { same_as: '1' } }, ['2'], {}],
])('an invitation carries no link to a door that it leaves out: %j for %j', (all, invited, expected) => {
  expect(inviteHours(all, invited)).toEqual(expected)
})

test('only doors whose hours changed are sent, whatever the order of their fields', () => {
  const after: AccessHours = { '1': [{ end: 1020, start: 540, days: 31 }], '2': [], '3': { same_as: '1' } }
  expect(diffHours(hours, after)).toEqual({ '2': [], '3': { same_as: '1' } })
})

test.each([
  ['a range that was added and removed again', {}, { 1: [] }, false],
  [
    'a door that had hours and is always open now',
    { 1: [{ days: 31, start: 540, end: 1020 }] },
    { 1: [] },
    true,
  ],
  ['a door that follows another without hours', {}, { 1: [], 2: { same_as: '1' } }, true],
])('whether %s counts as a change', (_, before, changes, isNew) => {
  expect(hasNewHours(before, changes)).toBe(isNew)
})
