import { describe, expect, test } from 'vitest'
import {
  buildButtons,
  closeAction,
  doorButtonsFromDto,
  openAction,
  pressWord,
  tileButtons,
} from './door-buttons'

const open = { action: 3, role: 'open' }
const close = { action: 1, role: 'close' }

describe('the button list from the server', () => {
  test.each([
    { name: 'is sorted by action', raw: [open, close], kept: [close, open] },
    {
      name: 'drops a toggle beside role buttons',
      raw: [open, { action: 2, role: 'toggle' }, close],
      kept: [close, open],
    },
    { name: 'needs two role buttons', raw: [open], kept: [] },
    {
      name: 'needs a known button',
      raw: [open, { ...close, action: 5 }, { ...close, action: 1.5 }],
      kept: [],
    },
    {
      name: 'keeps the one toggle button with its trimmed label',
      raw: [{ action: 2, role: 'toggle', label: '  Gate ', icon: ' ' }],
      kept: [{ action: 2, role: 'toggle', label: 'Gate' }],
    },
    { name: 'is empty for anything else', raw: 'open', kept: [] },
  ])('$name', ({ raw, kept }) => {
    expect(doorButtonsFromDto(raw)).toEqual(kept)
  })
})

test.each([
  {
    name: 'roles without the own button',
    choices: { 1: { role: 'open' }, 3: { role: 'close' } },
    built: 'needOwn',
  },
  { name: 'one role on another button', choices: { 1: { role: 'open' } }, built: 'needOwn' },
  {
    name: 'roles with the own button',
    choices: { 2: { role: 'close', label: ' Shut ' }, 1: { role: 'open', icon: 'key' } },
    built: [
      { action: 1, role: 'open', icon: 'key' },
      { action: 2, role: 'close', label: 'Shut' },
    ],
  },
  { name: 'only the own role, unnamed', choices: { 2: { role: 'open' } }, built: [] },
  {
    name: 'only an icon',
    choices: { 2: { icon: 'sync' } },
    built: [{ action: 2, role: 'toggle', icon: 'sync' }],
  },
] as const)('the editor of button 2 builds: $name', ({ choices, built }) => {
  const filled = Object.entries(choices).map(([action, choice]) => [action, { label: '', ...choice }])
  expect(buildButtons(2, Object.fromEntries(filled))).toEqual(built)
})

test('a gate opens and closes by its roles, whatever the order of its buttons', () => {
  const buttons = doorButtonsFromDto([
    { action: 1, role: 'unlock' },
    { action: 2, role: 'lock' },
    { action: 3, role: 'open', label: 'Car' },
    { action: 4, role: 'close' },
  ])
  const gate = { kind: 'parking', action: 1, buttons } as const
  expect([openAction(gate), closeAction(gate)]).toEqual([3, 4])
  expect(tileButtons(gate).map(button => button.role)).toEqual(['open', 'unlock', 'close', 'lock'])
  expect(openAction({ ...gate, kind: 'entrance' })).toBe(1)
  expect(closeAction({ ...gate, buttons: buttons.slice(0, 1) })).toBeUndefined()

  const key = (text: string) => text
  expect(pressWord('open', gate, key)).toBe('Car')
  expect(pressWord('close', gate, key)).toBe('buttons.role.close')
  expect(pressWord('close', { ...gate, style: { type: 'barrier' } }, key)).toBe('buttons.role.down')
})
