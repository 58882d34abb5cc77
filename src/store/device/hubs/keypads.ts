import { resetKeypadLock, serviceKeypadLock } from '@/ble/keypads/keypad-relay'
import { type ByHub, hubKey, type Module } from '@/model/records/module'
import { parseInfoKeypad } from '@/protocol/lock-protocol'
import { moduleOf } from '../base/modules'
import type { DeviceStoreApi, Slice } from '../base/slice'
import { allowlistSyncSettled, expectNewAllowlist } from './allowlists'

export interface KeypadsState {
  /** When a hub last said that its keypads rest after several wrong codes. */
  keypadLockedAt: ByHub<number>
}

export interface KeypadsActions {
  /** After a change of codes, or of what the hub's keypads may do. Never fails. */
  codesChanged(moduleId: string): Promise<void>
  /** After a keypad has come or gone: the hub obeys it by its key list. Never fails. */
  keypadsChanged(moduleId: string): Promise<void>
}

const keypadLockDeps = ({ id, deviceId, keypadTableVersion }: Module) => ({
  deviceId,
  tableVersion: keypadTableVersion,
  settle: () => allowlistSyncSettled(id),
})

/** Brings the hub and the server what they lack of each other, over a link that is open already. */
export const relayKeypads = (module: Module, info?: string) =>
  void serviceKeypadLock(module.canonicalId, info, keypadLockDeps(module))

/** Takes in what a hub has just said of its keypads. */
export function seeKeypads({ getState, setState }: DeviceStoreApi, module: Module, info: string) {
  const status = parseInfoKeypad(info)
  if (!status) return
  const hub = hubKey(module)
  const { [hub]: before, ...others } = getState().keypadLockedAt
  if (status.lockedOut) setState({ keypadLockedAt: { ...others, [hub]: Date.now() } })
  else if (before !== undefined) setState({ keypadLockedAt: others })
  relayKeypads(module, info)
}

/** The keypads of the hubs, as far as the app has to do with them by itself. */
export const keypads: Slice<KeypadsState, KeypadsActions> = {
  initial: { keypadLockedAt: {} },

  actions: (_set, get, store) => ({
    async codesChanged(moduleId) {
      // The device list says what the hub lacks; without a link to it, the next phone that comes by brings that.
      await get().reloadAfterChange()
      const module = moduleOf(store, moduleId)
      if (module) relayKeypads(module)
    },

    async keypadsChanged(moduleId) {
      const module = moduleOf(store, moduleId)
      if (module) expectNewAllowlist(store, module)
      await get().codesChanged(moduleId)
    },
  }),

  forget: resetKeypadLock,
}
