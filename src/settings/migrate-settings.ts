/*
 * Lifts a stored settings record through steps that each apply below their version: a record of
 * version 1 takes all four, one of version 4 just the last.
 */
import type { Settings } from './settings-store'

export const SETTINGS_VERSION = 5

type Stored = Partial<Settings> & { dismissedApkVersionCode?: unknown }

/** Brings a record of an older version to today's form, step by step. */
export function migrateSettings(record: unknown, version: number): Partial<Settings> {
  // The copy keeps the changes below off the caller's record.
  const settings: Stored = { ...(record as Stored) }
  if (version < 2) settings.notifyWhenClose = true
  if (version < 3 && settings.bleMode === 'handsfree') settings.bleMode = 'tap'
  if (version < 4) {
    delete settings.dismissedApkVersionCode
    Object.assign(settings, { lastPolicy: null, lastPolicyAt: 0, updatePromptShownAt: 0 })
  }
  if (version < 5) {
    // Only missing categories become true; a stored false stays.
    const { unlock = true, leftOpen = true, access = true, invite = true } = settings.notifPrefs ?? {}
    settings.notifPrefs = { unlock, leftOpen, access, invite }
  }
  return settings
}
