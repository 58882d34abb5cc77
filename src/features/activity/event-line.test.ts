/*
 * Pins down how events read: the sentence, icon and tags from `eventLine`, and the time from
 * `eventTime`. A case names just the fields that matter to it, and `row` lays them over a default
 * event of person 2 at door 1. The clock stands still at `NOW`, from which `ago` counts back.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { type AppLang, translate } from '@/i18n/i18n'
import type { ActivityRow } from '@/model/activity/activity'
import { testDoor, testHub } from '@/model/records/test-hub'
import { person } from '@/model/records/test-people'
import { eventLine, eventTime, midnightOf, type Reader } from './event-line'

/**
 * Without a zone this is noon local time, so the clock times expected below don't depend on where
 * the tests run.
 */
const NOW = Date.parse('2026-03-01T12:00:00')
/**
 * A negative count gives a time ahead of `NOW`, which must read "just now".
 */
const ago = (minutes: number) => new Date(NOW - minutes * 60_000).toISOString()

// Just `Date` is faked; timers run as usual.
beforeEach(() => vi.useFakeTimers({ now: NOW, toFake: ['Date'] }))

const home = testHub({
  endpoints: [
    testDoor(1, 'entrance', 0, { label: 'Front' }),
    testDoor(2, 'parking', 1, { label: 'Gate', style: { type: 'barrier' } }),
  ],
})
/**
 * The enabled garage is what makes `doorLine` turn an event's `target` into a tag.
 */
const legacy = { ...home, garage: { enabled: true } }

/**
 * Person 1 reads and person 2 is somebody else, so `userId` decides between "You" and "Reza".
 */
const reader = (lang: AppLang): Reader => ({
  people: [person('1', [], { name: 'Sara', you: true }), person('2', [], { name: 'Reza' })],
  actors: [],
  myId: '1',
  // Bound to `lang`, so that one case can be read in two languages.
  t: (key, params) => translate(lang, key, params),
  lang,
  today: midnightOf(NOW),
})

/**
 * `rest` comes last and can also take a default away, as `endpointId: undefined` does in the
 * garage test.
 */
const row = (rest: Partial<ActivityRow>): ActivityRow => ({
  id: 'ev-1',
  userId: '2',
  action: 'unlocked',
  moduleId: '4',
  minsAgo: 0,
  endpointId: 1,
  ...rest,
})

// Asterisks enclose the subject, which the row shows in bold; a sentence without them comes wholly
// from `rest`. The two spaces after a door's name are those that `doorLine` puts before an
// automatic phrase. Fields that a case leaves out aren't checked.
test.each<{ row: Partial<ActivityRow>; en: string; fa?: string; icon?: string; tags?: string[] }>([
  {
    row: { userId: '1', method: 'ble' },
    en: '*You* sent an open command to Front',
    fa: '*شما* برای Front فرمان باز کردن فرستادید',
    icon: 'door',
    tags: ['Bluetooth'],
  },
  {
    row: { action: 'locked', endpointId: 2 },
    en: '*Reza* sent a close command to Gate',
    fa: '*Reza* برای Gate فرمان بستن فرستاد',
    icon: 'lock-closed-outline',
  },
  {
    row: { action: 'locked', endpointId: 2, button: 'stop' },
    en: '*Reza* pressed «Stop» on Gate',
  },
  {
    row: { auto: true, action: 'locked', endpointId: 2, autoClose: true, autoClosedDone: true },
    en: '*Gate*  was closed by auto-close',
    fa: '*Gate*  با بستن خودکار بسته شد',
    tags: ['Auto-close'],
  },
  { row: { userId: 'unknown' }, en: '*Someone* sent an open command to Front' },
  { row: { method: 'keypad' }, en: 'Reza opened Front with the keypad', icon: 'keypad-outline', tags: [] },
  { row: { userId: '1', method: 'keypad' }, en: 'You opened Front with the keypad' },
  {
    row: { userId: 'unknown', method: 'keypad', auto: true, codeLabel: 'Cleaner' },
    en: 'Cleaner opened Front with the keypad',
  },
  { row: { method: 'keypad', auto: true }, en: '*Front*  opened via keypad', tags: ['Keypad'] },
  {
    row: { logKey: 'accessExpiring', targetUserId: 1, expiresAt: '2026-03-01T18:30:00' },
    en: 'Your access to Front ends 6:30 PM',
    icon: 'person-outline',
  },
  {
    row: { logKey: 'accessExpiring', targetUserId: 3, targetName: 'Neda', expiresAt: '2026-03-02T18:30:00' },
    en: "Neda's access to Front ends Mar 2, 6:30 PM",
  },
  { row: { logKey: 'doorOpenedManual' }, en: 'Front was opened manually', icon: 'door' },
  { row: { logKey: 'keypadWrong', digits: '1234' }, en: 'Wrong code entered on the keypad: 1234' },
  {
    row: { logKey: 'settingsChanged', settingsKind: 'codeAdded', label: 'Cleaner' },
    en: 'Reza added keypad code Cleaner',
    icon: 'keypad-outline',
  },
])('an event reads "$en"', ({ row: event, en, fa, icon, tags }) => {
  const read = (lang: AppLang) => {
    const { subject, rest } = eventLine(row(event), home, reader(lang))
    // Takes out the invisible characters that isolate text direction, so the cases can be written
    // without them.
    return ((subject === undefined ? '' : `*${subject}*`) + rest).replace(/[\u2066-\u2069]/g, '')
  }
  expect(read('en')).toBe(en)
  if (fa) expect(read('fa')).toBe(fa)
  const line = eventLine(row(event), home, reader('en'))
  if (icon) expect(line.icon).toBe(icon)
  // An empty array is truthy, so `tags: []` does check that there are none.
  if (tags) expect(line.tags).toEqual(tags)
})

test('an event of an old hub with a garage says which of the two doors it was', () => {
  const event = row({ target: 'garage', endpointId: undefined, method: 'remote' })
  expect(eventLine(event, legacy, reader('en')).tags).toEqual(['Remote', 'Garage'])
  expect(eventLine(event, home, reader('en')).tags).toEqual(['Remote'])
})

// At noon, 9 h 53 min ago is still the same day and reads as an age, rounded down; 13 hours ago is
// the day before and reads as a date. For approximate times the span decides: from 7 to 3 minutes
// ago, 4 minutes, is "around", while from 8 to 3, 5 minutes, names both ends.
test.each<{ row: Partial<ActivityRow>; time: RegExp }>([
  { row: { at: ago(3) }, time: /^3m ago$/ },
  { row: { at: ago(-3) }, time: /^just now$/ },
  { row: { at: ago(9 * 60 + 53) }, time: /^9h ago$/ },
  { row: { at: ago(13 * 60) }, time: /^Feb 28, 11:00\sPM$/ },
  { row: { minsAgo: 120 }, time: /^2h ago$/ },
  { row: { at: ago(3), since: ago(7), approx: true }, time: /^around 3m ago$/ },
  {
    row: { at: ago(3), since: ago(8), approx: true },
    time: /^between Mar 1, 11:52\sAM and Mar 1, 11:57\sAM$/,
  },
])('the time of $row reads $time', ({ row: event, time }) => {
  expect(eventTime(row(event), 'en', NOW)).toMatch(time)
})
