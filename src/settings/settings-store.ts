import { create } from 'zustand'
import { savedStore } from '@/lib/saved-store'
import { credentials, storage } from '@/platform'
import { migrateSettings, SETTINGS_VERSION } from './migrate-settings'
import type { VersionPolicy } from './version-policy'

export { migrateSettings }

export type ThemeMode = 'auto' | 'light' | 'dark'
/** "handsfree" comes only from records of older versions. */
export type BleMode = 'tap' | 'auto' | 'handsfree'
export type HandsFreeStrategy = 'geofence' | 'ble'
export type NearTarget = 'main' | 'garage' | 'ask'
export type WidgetKind = 'pair' | 'tile' | 'house' | 'dial'

/** What the server sends notices about, in the order of their switches. */
export const NOTIF_CATEGORIES = ['unlock', 'leftOpen', 'access', 'invite', 'alarm'] as const
export type NotifCategory = (typeof NOTIF_CATEGORIES)[number]

/** As it is until somebody switches one off. */
export const ALL_NOTICES = Object.fromEntries(NOTIF_CATEGORIES.map(category => [category, true])) as Record<
  NotifCategory,
  boolean
>

/** A hub board left open on the developer bench. Times are milliseconds since the epoch. */
export interface BenchBoard {
  /** The allowlist version that was written to the board. */
  version: number
  pairAt?: number
  at: number
}

/** A line is all that a setting needs: its setter comes by itself, such as `setThemeMode` for `themeMode`. */
const PLAIN_SETTINGS = {
  themeMode: 'auto' as ThemeMode,
  bleMode: 'tap' as BleMode,
  /** The introduction was finished: a user without a house goes on to create one. */
  onboarded: false,
  appLock: false,
  /** Time in the background after which the app lock asks again. */
  appLockGraceMs: 60_000,
  handsFreeStrategy: 'geofence' as HandsFreeStrategy,
  nearTarget: 'main' as NearTarget,
  /** In dBm, for every hub without a threshold of its own. */
  rssiThreshold: -70,
  home: null as { lat: number; lng: number } | null,
  /** In metres. */
  geofenceRadius: 150,
  notifyWhenClose: true,
  updatePromptShownAt: 0,
  /** The module that widget, lock screen, notices and near-door unlocks open. */
  primaryLockId: null as string | null,
  /** How far the question for Bluetooth at the app's start has gone. */
  bleEntryAsk: 'none' as 'none' | 'asked' | 'blocked',
  /** Endpoint keys in the user's order; the others follow. */
  quickOrder: [] as string[],
  widgetHintDismissed: false,
  widgetHintAsked: null as WidgetKind | null,
}

/** These have actions of their own instead. */
const OTHER_SETTINGS = {
  /** Who signed in last. */
  accountId: null as number | null,
  /** By module id. */
  rssiThresholds: {} as Record<string, number>,
  /** A category that is missing counts as on. */
  notifPrefs: ALL_NOTICES as Partial<typeof ALL_NOTICES>,
  inboxLastReadAt: 0,
  /** Ids of read notices, oldest first. */
  inboxDismissed: [] as string[],
  lastPolicy: null as VersionPolicy | null,
  lastPolicyAt: 0,
  /** By board id. */
  benchOpen: {} as Record<string, BenchBoard>,
  /** By lower-case hub id: when its silent sensor was last heard, as the user has acknowledged. */
  sensorSilenceAck: {} as Record<string, number>,
  /** The user has opened a door by holding once. */
  holdLearned: false,
}

const DEFAULTS = { ...PLAIN_SETTINGS, ...OTHER_SETTINGS }
export type Settings = typeof DEFAULTS

export const RSSI_PRESETS = [
  { label: 'rssi.closest', value: -55 },
  { label: 'rssi.near', value: -65 },
  { label: 'rssi.normal', value: -75 },
  { label: 'rssi.far', value: -85 },
] as const

export const APP_LOCK_GRACE_PRESETS = [
  { label: 'lock.grace.now', value: 0 },
  { label: 'lock.grace.1m', value: 60_000 },
  { label: 'lock.grace.5m', value: 300_000 },
] as const

const DISMISSED_MAX = 50

type PlainField = keyof typeof PLAIN_SETTINGS
type Setters = { [F in PlainField as `set${Capitalize<F>}`]: (value: Settings[F]) => void }

interface SettingsActions extends Setters {
  /**
   * For every sign-in. Nobody takes over from another account that doors open by themselves, which alarms are off,
   * where that person lives, or what they have read.
   */
  setAccount(accountId: number): void
  /** Null lets the hub follow `rssiThreshold` again. */
  setModuleRssiThreshold(moduleId: string, dbm: number | null): void
  setNotifPref(category: NotifCategory, on: boolean): void
  /** The inbox is read up to that time of the server, and the notices with these ids are done with. */
  markInboxRead(ids: string[], at: number): void
  setLastPolicy(policy: VersionPolicy, at: number): void
  /** Null removes the board. */
  setBenchOpen(boardId: string, patch: Omit<BenchBoard, 'at'> | null): void
  setBenchPairAt(boardId: string, at: number | null): void
  /** Answers the time that it noted. */
  markBenchPair(boardId: string, offsetMs?: number): number
  ackSensorSilence(hubId: string, lastHeardAt: number): void
  setHoldLearned(): void
}

// Changes that build on the state are written as functions: one made before the stored record was read is then made
// again on the restored state.
export const useSettings = create<Settings & SettingsActions>()(
  savedStore(
    (set, get) => {
      const setters = Object.keys(PLAIN_SETTINGS).map(field => [
        `set${field.charAt(0).toUpperCase()}${field.slice(1)}`,
        (value: unknown) => set({ [field]: value }),
      ])

      return {
        ...DEFAULTS,
        ...(Object.fromEntries(setters) as Setters),

        setAccount: accountId =>
          set(s => {
            if (s.accountId === accountId) return s
            const { bleMode, notifPrefs, home, inboxLastReadAt, inboxDismissed } =
              s.accountId === null ? s : DEFAULTS
            return { accountId, bleMode, notifPrefs, home, inboxLastReadAt, inboxDismissed }
          }),

        // The same hub again wakes no reader.
        setPrimaryLockId: id => set(s => (s.primaryLockId === id ? s : { primaryLockId: id })),

        setModuleRssiThreshold: (moduleId, dbm) =>
          set(s => ({ rssiThresholds: withEntry(s.rssiThresholds, moduleId, dbm) })),

        setNotifPref: (category, on) => set(s => ({ notifPrefs: { ...s.notifPrefs, [category]: on } })),

        markInboxRead: (ids, at) =>
          set(s => ({
            inboxLastReadAt: at,
            inboxDismissed: [...new Set([...s.inboxDismissed, ...ids])].slice(-DISMISSED_MAX),
          })),

        setLastPolicy: (lastPolicy, lastPolicyAt) => set({ lastPolicy, lastPolicyAt }),

        setBenchOpen: (boardId, patch) =>
          set(s => ({
            benchOpen: withEntry(
              s.benchOpen,
              boardId,
              patch && { ...s.benchOpen[boardId], ...patch, at: Date.now() },
            ),
          })),

        setBenchPairAt: (boardId, at) =>
          set(s => {
            const board = s.benchOpen[boardId]
            if (!board) return s
            const { pairAt: _, ...rest } = board
            return { benchOpen: { ...s.benchOpen, [boardId]: at === null ? rest : { ...rest, pairAt: at } } }
          }),

        markBenchPair: (boardId, offsetMs = 0) => {
          const at = Date.now() + offsetMs
          get().setBenchPairAt(boardId, at)
          return at
        },

        ackSensorSilence: (hubId, lastHeardAt) =>
          set(s => ({ sensorSilenceAck: { ...s.sensorSilenceAck, [hubId]: lastHeardAt } })),

        // Called after every hold: only the first one is worth writing the record.
        setHoldLearned: () => {
          if (!get().holdLearned) set({ holdLearned: true })
        },
      }
    },
    {
      name: 'zemi-settings',
      storage,
      version: SETTINGS_VERSION,
      migrate: migrateSettings,
      // The app may have to be locked. Where the phone has no screen lock, nobody would get past that.
      untilRead: async () => ({ appLock: (await credentials.enrolledLevel()) !== 'none' }),
    },
  ),
)

/** A copy of a map with one entry set, or without it. */
function withEntry<V>(map: Record<string, V>, key: string, value: V | null): Record<string, V> {
  const { [key]: _, ...others } = map
  return value === null ? others : { ...map, [key]: value }
}

/** How near a hub must be, in dBm: its own calibrated threshold, else the one for all. */
export function moduleRssiThreshold(moduleId: string) {
  const { rssiThresholds, rssiThreshold } = useSettings.getState()
  return rssiThresholds[moduleId] ?? rssiThreshold
}
