import { pushKeypadTable } from '@/ble/keypads/hub-update'
import { onErrand } from '@/ble/warm/warm-up'
import { type KeypadRecord, keypadsAPI } from '@/core/api/keypads'
import { currentSession } from '@/core/session/auth-store'
import { serverNowMs } from '@/core/session/server-clock'
import type { TextKey } from '@/i18n/dictionaries/dictionary'
import { tr } from '@/i18n/lookup'
import { parseTime } from '@/lib/time'
import { waitWithin } from '@/lib/wait-within'
import { keypadMode, keypadSyncState, lockSyncState } from '@/model/keypads/sync-state'
import { isExpiredAccess } from '@/model/people-rules/access-expiry'
import { moduleDisplayName, scopedDoorLabel } from '@/model/records/endpoint-labels'
import { isCloudOnline } from '@/model/records/heartbeat'
import { hubKey, type Module } from '@/model/records/module'
import type { Person } from '@/model/records/person'
import { parseInfoKeypad } from '@/protocol/info-text'
import type { DeviceStoreApi } from '../base/slice'
import { isHeardLately } from './signal'

/** A phone beside the hub seldom needs longer. */
const BRING_MS = 5000
/** What a keypad opens. */
const ENTRANCE = { canDoor: true, canGarage: false }

/** What to tell of a keypad that goes on taking the codes from before a change. Undefined where that ends by itself. */
function oldCodesText(store: DeviceStoreApi, module: Module, keypad: KeypadRecord): TextKey | undefined {
  const { pin_version, acked_version, trusted, table_version = 0, lock_table_version } = keypad
  const mode = keypadMode(keypad)
  if (mode === 'legacy') {
    const state = keypadSyncState(pin_version, acked_version, undefined, trusted)
    return state === 'pending' ? 'keypad.oldCode.keypad' : undefined
  }
  // A hub that is online hears of the change at once.
  if (mode === 'lockFw' || isCloudOnline(module.lastHeartbeat, serverNowMs())) return undefined
  const info = store.getState().deviceInfoRaw[hubKey(module)]
  const state = lockSyncState(table_version, lock_table_version, info ? parseInfoKeypad(info) : undefined)
  return state === 'pending' ? 'keypad.oldCode.hub' : undefined
}

/** Brings the hub its newest codes if this phone is beside it. Answers whether it holds them then; never fails. */
async function bringCodes(store: DeviceStoreApi, { id, deviceId, canonicalId }: Module): Promise<boolean> {
  let isHeld = false
  const bring = async () => {
    isHeld = (await pushKeypadTable(deviceId, canonicalId, { warmOnly: true })) !== undefined
  }
  if (isHeardLately(store, id)) await waitWithin(onErrand(canonicalId, bring), BRING_MS)
  return isHeld
}

/** Answers what to tell. */
async function endCodesAt(store: DeviceStoreApi, { id, name, accessScope }: Person, module: Module) {
  const told: string[] = []
  const isOut = !store.getState().users.some(user => user.id === id && user.access.includes(module.id))
  for (const keypad of await keypadsAPI.list(module.deviceId)) {
    const codes = (await keypadsAPI.listCodes(module.deviceId, keypad.id)).filter(
      ({ valid_until }) => (parseTime(valid_until) ?? Infinity) > serverNowMs(),
    )
    const text = codes.some(({ user }) => user?.id === Number(id)) && oldCodesText(store, module, keypad)
    if (text && !(keypad.sealed && (await bringCodes(store, module))))
      told.push(tr(text, { name, device: keypad.label || moduleDisplayName(module) }))
    // Such as that of a family which somebody leaves.
    if (isOut && accessScope[module.id]?.canDoor && codes.some(({ user }) => !user))
      told.push(tr('keypad.sharedCode', { name, door: scopedDoorLabel(module, ENTRANCE) }))
  }
  return told
}

/**
 * After somebody's access has ended, or got another end: so do their codes at keypads, as far as this phone can bring that
 * to the hubs. Whoever made the change is told where a code still works as before. Takes the person from before it: where
 * their access had ended already, so had the code. Never fails.
 */
export async function endOldCodes(store: DeviceStoreApi, person: Person, moduleIds: string[]) {
  const session = currentSession()
  const hubs = store
    .getState()
    .modules.filter(
      ({ id, myCanManageSettings }) =>
        moduleIds.includes(id) && myCanManageSettings && !isExpiredAccess(person, id),
    )
  const texts = await Promise.all(hubs.map(module => endCodesAt(store, person, module).catch(() => [])))
  if (session !== currentSession()) return
  for (const text of texts.flat()) store.getState().addToast(text)
}
