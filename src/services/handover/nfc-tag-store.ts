import { create } from 'zustand'
import { rememberedDeviceIds } from '@/ble/radio/device-addresses'
import { NFC_TAGS_SUPPORTED, setNfcTags } from '@/core/keys/native-unlock'
import { isTester, useAuthStore } from '@/core/session/auth-store'
import { useLangStore } from '@/i18n/language'
import { tr } from '@/i18n/lookup'
import { onChange } from '@/lib/on-change'
import { savedStore, whenRestored } from '@/lib/saved-store'
import { whenQuiet } from '@/lib/when-quiet'
import { usableHubs } from '@/model/doors/default-hub'
import { endpointCmd, opensWithoutApp } from '@/model/doors/gate-commands'
import type { Endpoint } from '@/model/records/endpoint'
import { endpointDisplayLabel } from '@/model/records/endpoint-labels'
import { hubKey, type Module } from '@/model/records/module'
import { storage } from '@/platform'
import { useStore } from '@/store/device-store'

/** A tag that opens a door when the phone is held to it. */
export interface NfcTag {
  /** Hexadecimal, in capitals. */
  uid: string
  name: string
  moduleId: string
  endpointKey: string
  createdAt: number
}

interface NfcTagState {
  /** The account that has bound the tags. */
  ownerId: number | null
  /** The oldest binding first. */
  tags: NfcTag[]
  /** Binds a tag; what it opened before is forgotten. */
  upsert(tag: NfcTag): void
  rename(uid: string, name: string): void
  remove(uid: string): void
  resetFor(ownerId: number): void
}

export const useNfcTags = create<NfcTagState>()(
  savedStore(
    set => ({
      ownerId: null,
      tags: [],
      upsert: tag => set(s => ({ tags: [...s.tags.filter(({ uid }) => uid !== tag.uid), tag] })),
      rename: (uid, name) =>
        set(s => ({ tags: s.tags.map(tag => (tag.uid === uid ? { ...tag, name } : tag)) })),
      remove: uid => set(s => ({ tags: s.tags.filter(tag => tag.uid !== uid) })),
      // Made again on a record that the phone reads late: that may well be this person's.
      resetFor: ownerId => set(s => (s.ownerId === ownerId ? s : { ownerId, tags: [] })),
    }),
    {
      name: 'zemi-nfc-tags',
      storage,
      version: 2,
      migrate: () => ({}),
      partialize: ({ ownerId, tags }) => ({ ownerId, tags }),
    },
  ),
)

// ── Which doors a tag may open ──────────────────────────────────────────────

export interface NfcDoor {
  module: Module
  endpoint: Endpoint
  name: string
}

/** The main doors first, then the gates. */
export function nfcDoors(modules: Module[]): NfcDoor[] {
  const doors = usableHubs(modules).flatMap(module =>
    module.endpoints
      .filter(endpoint => opensWithoutApp(module, endpoint))
      .map(endpoint => ({ module, endpoint, name: endpointDisplayLabel(endpoint) })),
  )
  const isGate = ({ endpoint }: NfcDoor) => endpoint.kind === 'parking'
  return [...doors.filter(door => !isGate(door)), ...doors.filter(isGate)]
}

/** Null while the tag's door is gone, or its person may not open it. */
export const doorOf = ({ moduleId, endpointKey }: NfcTag, modules: Module[]): NfcDoor | null =>
  nfcDoors(modules).find(({ module, endpoint }) => module.id === moduleId && endpoint.id === endpointKey) ??
  null

/** The first numbered name that no tag has. */
export function defaultTagName(tags: NfcTag[]): string {
  for (let n = 1; ; n++) {
    const name = tr('nfc.defaultName', { n })
    if (tags.every(tag => tag.name !== name)) return name
  }
}

/** Some cards show another number at each touch: nothing can be bound to them. */
export const isRandomUid = (uid: string) => /^08[0-9a-f]{6}$/i.test(uid)

// ── What the native part acts on ────────────────────────────────────────────

export function buildNativeTable(
  tags: NfcTag[],
  modules: Module[],
  /** By hub id in lower case. */
  deviceIds: Partial<Record<string, string>>,
  /** Tags are still being tried out. */
  mayUseTags: boolean,
): string {
  return JSON.stringify({
    v: 2,
    labels: {
      opening: tr('nfc.native.opening'),
      opened: tr('nfc.native.opened'),
      failed: tr('nfc.native.failed'),
      unknown: tr('nfc.native.unknown'),
      hold: tr('nfc.native.hold'),
      retry: tr('nfc.native.retry'),
      btOff: tr('nfc.native.btOff'),
      notNear: tr('nfc.native.notNear'),
      timeout: tr('nfc.native.timeout'),
      busy: tr('nfc.native.busy'),
    },
    tags: (mayUseTags ? tags : []).flatMap(tag => {
      const door = doorOf(tag, modules)
      if (!door) return []
      const { module, endpoint, name } = door
      return {
        uid: tag.uid,
        lockId: module.canonicalId,
        deviceId: deviceIds[hubKey(module)] ?? null,
        cmd: endpointCmd(module, endpoint),
        parking: endpoint.kind === 'parking',
        door: name,
      }
    }),
  })
}

const QUIET_MS = 300

const push = whenQuiet(QUIET_MS, async isNewest => {
  // Before that nobody can tell whose tags they are.
  await whenRestored(useNfcTags)
  const deviceIds = await rememberedDeviceIds()
  if (!isNewest()) return
  const { user } = useAuthStore.getState()
  const { ownerId, resetFor } = useNfcTags.getState()
  if (user && ownerId !== user.id) resetFor(user.id)
  const { tags } = useNfcTags.getState()
  setNfcTags(buildNativeTable(tags, useStore.getState().modules, deviceIds, isTester(user)))
})

/** Hands the native part its tags, soon. */
export function syncNfcTags(): void {
  if (NFC_TAGS_SUPPORTED) push()
}

let isStarted = false

/** Keeps the native part's tags current for the rest of the run, also over a sign-out. */
export function startNfcTagSync(): void {
  if (isStarted || !NFC_TAGS_SUPPORTED) return
  isStarted = true
  onChange(useNfcTags, ['tags', 'ownerId'], syncNfcTags)
  onChange(useStore, ['modules'], syncNfcTags)
  onChange(useAuthStore, ['user'], syncNfcTags)
  onChange(useLangStore, ['lang'], syncNfcTags)
  syncNfcTags()
}
