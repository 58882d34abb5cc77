import { type KeypadCode, type KeypadRecord, keypadsAPI } from '@/core/api/keypads'
import { currentSession } from '@/core/session/auth-store'
import { serverNowMs } from '@/core/session/server-clock'
import type { TextKey } from '@/i18n/dictionaries/dictionary'
import { tr } from '@/i18n/lookup'
import { parseTime } from '@/lib/time'
import { isReachable } from '@/model/doors/reachability'
import { keypadSyncState, lockSyncState } from '@/model/keypads/sync-state'
import { isCloudOnline } from '@/model/records/heartbeat'
import { hubKey, type Module } from '@/model/records/module'
import { parseInfoKeypad } from '@/protocol/info-text'
import { moduleOf } from '../base/modules'
import type { DeviceStoreApi } from '../base/slice'

/** Whether the hub hears of a change now, from the server or this phone. */
export function isInReach({ getState }: DeviceStoreApi, module: Module): boolean {
  const { bleNearby, bleRssi } = getState()
  const isOnline = isCloudOnline(module.lastHeartbeat, serverNowMs())
  return isReachable(module, bleNearby[module.id], bleRssi[module.id]?.at, isOnline, Date.now())
}

/** How to end it that a keypad goes on taking the codes from before a change. Undefined when it ends by itself. */
function oldCodesText(store: DeviceStoreApi, module: Module, keypad: KeypadRecord): TextKey | undefined {
  const { sealed, trusted, pin_version, acked_version, table_version = 0, lock_table_version } = keypad
  if (!sealed) {
    const state = keypadSyncState(pin_version, acked_version, undefined, trusted)
    return state === 'pending' ? 'keypad.sync.pendingBody' : undefined
  }
  if (isInReach(store, module)) return undefined
  const info = store.getState().deviceInfoRaw[hubKey(module)]
  const state = lockSyncState(table_version, lock_table_version, info ? parseInfoKeypad(info) : undefined)
  return state === 'pending' ? 'keypad.lockSync.pendingBleBody' : undefined
}

/** Tells whoever has taken or timed somebody's access where a keypad still takes that person's code as before. */
export async function tellOfOldCode(store: DeviceStoreApi, personId: string, changed: Module[]) {
  const session = currentSession()
  const isTheirs = ({ user, valid_until }: KeypadCode) =>
    user?.id === Number(personId) && (parseTime(valid_until) ?? Infinity) > serverNowMs()
  for (const { id, deviceId } of changed) {
    const module = moduleOf(store, id)
    if (!module?.myCanManageSettings) continue
    for (const keypad of await keypadsAPI.list(deviceId).catch(() => [])) {
      const text = oldCodesText(store, module, keypad)
      // Other changes may wait as well.
      const codes = text ? await keypadsAPI.listCodes(deviceId, keypad.id).catch(() => []) : []
      if (session !== currentSession()) return
      if (!text || !codes.some(isTheirs)) continue
      const { toast, showToast } = store.getState()
      // What the change itself has told stays.
      if (!toast?.includes(tr(text))) showToast([toast, tr(text)].filter(Boolean).join('\n'))
      return
    }
  }
}
