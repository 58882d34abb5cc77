import { expect, test } from 'vitest'
import { type AppLang, translate } from '@/i18n/i18n'
import type { ActivityRow } from '@/model/activity/activity'
import { testDoor, testHub } from '@/model/records/test-hub'
import { recentText } from './recent-text'

const hub = testHub({ id: 4, endpoints: [testDoor(41, 'entrance', 0, { label: 'Yard' })] })
const row = {
  id: 'ev-1',
  moduleId: '4',
  endpointId: 41,
  minsAgo: 0,
  userId: '2',
  action: 'unlocked',
} as const

test.each<{ lang?: AppLang; change: Partial<ActivityRow>; text: string }>([
  { change: {}, text: 'Reza sent an open command to Yard' },
  { change: { userId: '1', action: 'locked' }, text: 'You sent a close command to Yard' },
  { change: { userId: 'unknown' }, text: 'Someone sent an open command to Yard' },
  { change: { button: 'stop' }, text: 'Reza pressed «Stop» on Yard' },
  { change: { method: 'keypad' }, text: 'Reza opened Yard with the keypad' },
  { change: { method: 'keypad', userId: '1' }, text: 'You opened Yard with the keypad' },
  {
    change: { method: 'keypad', auto: true, codeLabel: 'Cleaner' },
    text: 'Cleaner opened Yard with the keypad',
  },
  { change: { method: 'keypad', auto: true }, text: 'Yard opened via keypad' },
  { change: { auto: true, action: 'locked' }, text: 'Close command sent to Yard' },
  { lang: 'fa', change: {}, text: 'Reza برای Yard فرمان باز کردن فرستاد' },
])('$text', ({ lang = 'en', change, text }) => {
  const reader: Parameters<typeof recentText>[2] = {
    t: (key, params) => translate(lang, key, params),
    lang,
    users: [],
    actors: [{ id: '2', name: 'Reza', you: false }],
    meId: '1',
  }
  expect(recentText({ ...row, ...change }, hub, reader)).toBe(text)
})
