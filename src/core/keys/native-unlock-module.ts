import type { NativeModule } from '@/platform'

/** An unlock that the native part did by itself. It comes back in each drain until its id is acknowledged. */
export interface PendingNativeUnlock {
  id: string
  canonicalId: string
  /** 0 or less when the native part has no time for it. */
  at: number
  /** True for a gate, false for the hub's main door. By this the app keeps off a gate that was just pressed. */
  parking: boolean
}

type NfcStatus = 'on' | 'off' | 'unsupported'
type NfcLaunchAllowed = 'yes' | 'no' | 'unknown'

const UNLOCK_TIMEOUT_MS = 12_000

/**
 * The app's side of its native unlock part. Older installations lack the part or some of its operations, so each
 * call has an answer for that case and callers never need to ask.
 */
export function nativeUnlockBridge(module: NativeModule | null) {
  const offers = (...names: string[]) => names.every(name => module?.[name] !== undefined)
  const call = (name: string, ...args: unknown[]) =>
    (module as Record<string, (...args: unknown[]) => unknown>)[name]?.(...args)

  function ask<T>(fallback: T, read: (answer: unknown) => T, name: string, ...args: unknown[]): T {
    if (!offers(name)) return fallback
    try {
      return read(call(name, ...args))
    } catch {
      return fallback
    }
  }
  const tell = (name: string, ...args: unknown[]) => ask(false, () => true, name, ...args)

  return {
    /** The native part can hold keys of one account, which hubs with scoped key lists demand. */
    NATIVE_ACCOUNT_KEYS_SUPPORTED: offers('setCredentialKey', 'clearAccountState'),
    NFC_TAGS_SUPPORTED: offers('nfcReadTag', 'setNfcTags'),

    /** Answers whether the native part has taken the key's name. */
    setCredentialKey: (keyName: string) => tell('setCredentialKey', keyName),

    clearNativeAccountState(): void {
      if (offers('clearAccountState')) {
        tell('clearAccountState')
        return
      }
      const steps: [string, ...unknown[]][] = [
        ['clearPrimaryTarget'],
        ['setDoors', null],
        ['setWidgetState', null],
        ['setUnlockLease', 0],
      ]
      steps.filter(([name]) => offers(name)).every(step => tell(...step))
    },

    async nativeUnlock(
      hubId: string,
      { deviceId, cmd, timeoutMs }: { deviceId?: string; cmd?: string; timeoutMs?: number } = {},
    ): Promise<unknown> {
      if (!offers('unlock')) throw new Error('Native unlock not available in this build')
      return call('unlock', hubId, deviceId ?? null, cmd ?? null, timeoutMs ?? UNLOCK_TIMEOUT_MS)
    },

    /** The hub that the native part opens when none is named. */
    setPrimaryTarget(
      hubId: string,
      name: string,
      actionLabel: string,
      isRtl: boolean,
      bleDeviceId: string | null,
      staleLeaseMessage?: string | null,
    ): void {
      tell('setPrimaryTarget', hubId, name, actionLabel, isRtl, bleDeviceId, staleLeaseMessage ?? null)
    },
    clearPrimaryTarget: () => void tell('clearPrimaryTarget'),

    setUnlockLease: (endsAt: number) => void tell('setUnlockLease', endsAt),
    /** Null when the native part has no view of its own. */
    nativeLeaseFresh: () =>
      ask<boolean | null>(null, answer => (typeof answer === 'boolean' ? answer : null), 'isLeaseFresh'),

    setDoors: (doors: object) => void tell('setDoors', JSON.stringify(doors)),

    drainPendingUnlocks: () =>
      ask([], answer => (answer ?? []) as PendingNativeUnlock[], 'drainPendingUnlocks'),
    ackPendingUnlocks: (ids: string[]) => void tell('ackPendingUnlocks', ids),

    placedWidgetCount: (kind?: string) =>
      ask(0, answer => Number(answer) || 0, 'placedWidgetCount', kind ?? null),
    requestPinWidget: (kind = 'pair') => ask(false, Boolean, 'requestPinWidget', kind),
    setWidgetState: (state: string | null) => tell('setWidgetState', state),

    nfcStatus: () => ask<NfcStatus>('unsupported', oneOf('unsupported', 'on', 'off'), 'nfcStatus'),
    nfcOpenSettings: () => tell('nfcOpenSettings'),
    setNfcTags: (table: string) => ask(false, Boolean, 'setNfcTags', table),
    /** Rejects with "unsupported", "off", "random", "cancelled" or "failed" as its message. */
    async nfcReadTag(): Promise<string> {
      if (!offers('nfcReadTag')) throw new Error('unsupported')
      try {
        return String(await call('nfcReadTag')).toUpperCase()
      } catch (error) {
        const message = error instanceof Error ? error.message : String(error)
        throw new Error(/\b(unsupported|off|random|cancelled)\b/.exec(message)?.[1] ?? 'failed')
      }
    },
    nfcCancel: () => void tell('nfcCancel'),
    nfcLaunchAllowed: () =>
      ask<NfcLaunchAllowed>('unknown', oneOf('unknown', 'yes', 'no'), 'nfcLaunchAllowed'),
    nfcOpenLaunchSetting: () => ask(false, Boolean, 'nfcOpenLaunchSetting'),
  }
}

const oneOf =
  <T extends string>(otherwise: T, ...words: T[]) =>
  (answer: unknown) =>
    words.find(word => word === answer) ?? otherwise
