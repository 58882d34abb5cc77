import { unlockKeypadLock } from '@/ble/keypads/hub-update'
import { resetKeypadLock, serviceKeypadLock } from '@/ble/keypads/keypad-relay'
import { currentSession } from '@/core/session/auth-store'
import { tr } from '@/i18n/lookup'
import { type ByHub, hubKey, type Module } from '@/model/records/module'
import { parseInfoKeypad } from '@/protocol/info-text'
import { moduleOf } from '../base/modules'
import type { DeviceStoreApi, Slice } from '../base/slice'
import { allowlistSyncSettled, expectNewAllowlist } from './allowlists'

export interface KeypadsState {
  /** When a hub last said that its keypads rest after several wrong codes. */
  keypadLockedAt: ByHub<number>
}

export interface KeypadsActions {
  /** After a keypad has come or gone: the hub obeys it by its key list. Never fails. */
  keypadsChanged(moduleId: string): Promise<void>
  /** Ends the rest of a hub's keypads. Answers whether the hub knows of it, or will; fails as `unlockKeypadLock` does. */
  wakeKeypads(module: Module): Promise<boolean>
}

/** Brings the hub and the server what they lack of each other, over a link that is open already. Never fails. */
export async function relayKeypads(store: DeviceStoreApi, module: Module, info?: string): Promise<void> {
  const { id, deviceId, canonicalId, keypadTableVersion: tableVersion } = module
  await serviceKeypadLock(canonicalId, info, {
    deviceId,
    tableVersion,
    settle: () => allowlistSyncSettled(id),
  })
  // Meanwhile a load may have told of newer codes.
  const newest = moduleOf(store, id)
  if (newest && newest.keypadTableVersion !== tableVersion) await relayKeypads(store, newest)
}

/** After a load: a hub beside the phone may have said what it holds before the server told of newer codes. */
export function relayNewCodes(store: DeviceStoreApi): void {
  const { modules, deviceInfoRaw } = store.getState()
  for (const module of modules) {
    const held = parseInfoKeypad(deviceInfoRaw[hubKey(module)] ?? '')?.tableVersion
    if (held !== undefined && held < (module.keypadTableVersion ?? 0)) void relayKeypads(store, module)
  }
}

/** Takes in what a hub has just said of its keypads. */
export function seeKeypads(store: DeviceStoreApi, module: Module, info: string) {
  const { getState, setState } = store
  const status = parseInfoKeypad(info)
  if (!status) return
  const hub = hubKey(module)
  const { [hub]: before, ...others } = getState().keypadLockedAt
  if (status.lockedOut) setState({ keypadLockedAt: { ...others, [hub]: Date.now() } })
  else if (before !== undefined) setState({ keypadLockedAt: others })
  void relayKeypads(store, module, info)
}

/** The keypads of the hubs, as far as the app has to do with them by itself. */
export const keypads: Slice<KeypadsState, KeypadsActions> = {
  initial: { keypadLockedAt: {} },

  actions: (set, get, store) => ({
    async keypadsChanged(moduleId) {
      const module = moduleOf(store, moduleId)
      if (module) expectNewAllowlist(store, module)
      await get().reloadAfterChange()
    },

    async wakeKeypads(module) {
      const session = currentSession()
      const reach = await unlockKeypadLock(module.deviceId, module.canonicalId).finally(() => {
        // Where the hub was out of reach, the next phone that comes by tells it.
        void get().reloadAfterChange()
      })
      if (reach === 'online' && session === currentSession()) {
        // Should they rest all the same, the hub says so when it is heard again.
        const { [hubKey(module)]: _woken, ...keypadLockedAt } = get().keypadLockedAt
        set({ keypadLockedAt })
        get().showToast(tr('keypad.lockSync.pendingWifiBody'))
      }
      return reach !== false
    },
  }),

  forget: resetKeypadLock,
}
