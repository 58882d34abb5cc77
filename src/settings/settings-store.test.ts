/*
 * Tests the settings store together with its saved record: restoring, migrating, and the actions
 * that build on earlier state. `startApp` imports a fresh store but leaves the storage alone, so a
 * second call within a test acts as the next start of the app on the same record. That record is
 * removed before each test. Tests about restoring wait for `whenRestored`; the others work on the
 * store as it is right after the import.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { whenRestored } from '@/lib/saved-store'
import { storage } from '@/platform'
import { phone } from '../../simulator/phone/device'
import { migrateSettings, SETTINGS_VERSION } from './migrate-settings'

const startApp = async () => {
  vi.resetModules()
  return import('./settings-store')
}

beforeEach(() => storage.removeItem('zemi-settings'))

test('what was chosen before and right after the start is there after the next one', async () => {
  const first = await startApp()
  await whenRestored(first.useSettings)
  first.useSettings.getState().setThemeMode('dark')
  first.useSettings.getState().setModuleRssiThreshold('7', -62)
  first.useSettings.getState().setPrimaryLockId('7')

  const second = await startApp()
  // These two changes come before the record has been read. The threshold is set by a function of
  // the state, so it is made again on the restored map and 8 joins 7 there; a plain value would
  // have replaced the map and lost -62.
  second.useSettings.getState().setModuleRssiThreshold('8', -58)
  second.useSettings.getState().setPrimaryLockId(null)
  await whenRestored(second.useSettings)

  const third = await startApp()
  await whenRestored(third.useSettings)
  expect(third.useSettings.getState()).toMatchObject({
    themeMode: 'dark',
    rssiThresholds: { 7: -62, 8: -58 },
    primaryLockId: null,
    holdLearned: false,
  })
})

test.each([
  { enrolled: 'biometric', isLocked: true },
  { enrolled: 'none', isLocked: false },
] as const)('settings that can’t be read yet lock the app with "$enrolled": $isLocked', async c => {
  // The record holds no `appLock`, so once it can be read the default of false applies. That tells
  // the final state apart from the temporary one, which is true when a screen lock is enrolled.
  await storage.setItem('zemi-settings', JSON.stringify({ state: {}, version: SETTINGS_VERSION }))
  vi.useFakeTimers()
  phone.set({ enrolled: c.enrolled })
  // With the first reads failing, the store is still unread after ten seconds and `appLock` comes
  // from the phone's enrolled level. Fifteen seconds later the faults are used up and the record
  // decides. The fake clock is set before the start, so that the waiting between reads runs on it.
  phone.fault('storage', 'fail before', { times: 5 })
  const { useSettings } = await startApp()
  await vi.advanceTimersByTimeAsync(10_000)
  expect(useSettings.getState().appLock).toBe(c.isLocked)
  await vi.advanceTimersByTimeAsync(15_000)
  expect(useSettings.getState().appLock).toBe(false)
  vi.useRealTimers()
})

// Each record shows where the steps stop. Version 2 keeps its own `notifyWhenClose: false` but
// loses "handsfree"; version 4 keeps even "handsfree" and its `lastPolicyAt`, and only gets its
// missing notice categories filled in.
test.each([
  {
    version: 1,
    record: {
      bleMode: 'handsfree',
      dismissedApkVersionCode: 12,
      lastPolicy: { notes: 'old' },
      lastPolicyAt: 5,
    },
    today: {
      notifyWhenClose: true,
      bleMode: 'tap',
      lastPolicy: null,
      lastPolicyAt: 0,
      updatePromptShownAt: 0,
      notifPrefs: { unlock: true, leftOpen: true, access: true, invite: true },
    },
  },
  {
    version: 2,
    record: { bleMode: 'handsfree', notifyWhenClose: false, notifPrefs: { invite: false } },
    today: {
      notifyWhenClose: false,
      bleMode: 'tap',
      lastPolicy: null,
      lastPolicyAt: 0,
      updatePromptShownAt: 0,
      notifPrefs: { unlock: true, leftOpen: true, access: true, invite: false },
    },
  },
  {
    version: 4,
    record: { bleMode: 'handsfree', lastPolicyAt: 5, notifPrefs: { access: false } },
    today: {
      bleMode: 'handsfree',
      lastPolicyAt: 5,
      notifPrefs: { unlock: true, leftOpen: true, access: false, invite: true },
    },
  },
])('a record of version $version comes up to date', ({ version, record, today }) => {
  expect(migrateSettings(record, version)).toEqual(today)
})

test('the inbox remembers the last 50 notices that were read away', async () => {
  const { useSettings } = await startApp()
  const ids = Array.from({ length: 60 }, (_, i) => `n${i}`)
  useSettings.getState().markInboxRead(ids.slice(0, 40), 1000)
  // The two calls overlap in n20 to n39, which are kept once, at their first place. That leaves 60
  // ids in order, and the limit of 50 drops the oldest ten, n0 to n9.
  useSettings.getState().markInboxRead(ids.slice(20), 2000)
  expect(useSettings.getState()).toMatchObject({ inboxDismissed: ids.slice(10), inboxLastReadAt: 2000 })
})

test('the next account finds its own notices unread, and no door that opens by itself', async () => {
  const { useSettings } = await startApp()
  const { setAccount, markInboxRead, setBleMode } = useSettings.getState()
  // No account is known yet, so the first one takes over the settings as they are. Signing in
  // again as 1 changes nothing; 2 replaces a different account and gets the defaults.
  setAccount(1)
  setBleMode('auto')
  markInboxRead(['n1'], 1000)
  setAccount(1)
  expect(useSettings.getState()).toMatchObject({ bleMode: 'auto', inboxLastReadAt: 1000 })
  setAccount(2)
  expect(useSettings.getState()).toMatchObject({ bleMode: 'tap', inboxLastReadAt: 0, inboxDismissed: [] })
})

test('a hub without a threshold of its own follows the one for all', async () => {
  const { moduleRssiThreshold, useSettings } = await startApp()
  useSettings.getState().setModuleRssiThreshold('7', -62)
  expect(moduleRssiThreshold('7')).toBe(-62)
  // Null removes the hub's entry, so the reader falls back to the common default of -70.
  useSettings.getState().setModuleRssiThreshold('7', null)
  expect(moduleRssiThreshold('7')).toBe(-70)
})

test('the bench notes pairing times only for boards that are open', async () => {
  vi.useFakeTimers({ now: 1000 })
  const { useSettings } = await startApp()
  const { setBenchOpen, markBenchPair, setBenchPairAt } = useSettings.getState()
  // The time is answered even for a board that isn't open, 1000 + 500 = 1500, but no entry is
  // created for it.
  expect(markBenchPair('AA', 500)).toBe(1500)
  expect(useSettings.getState().benchOpen).toEqual({})

  setBenchOpen('AA', { version: 3 })
  markBenchPair('AA', 500)
  expect(useSettings.getState().benchOpen).toEqual({ AA: { version: 3, at: 1000, pairAt: 1500 } })
  // Null takes away the pairing time alone: the board stays open, and its `at` is not renewed.
  setBenchPairAt('AA', null)
  expect(useSettings.getState().benchOpen).toEqual({ AA: { version: 3, at: 1000 } })
})
