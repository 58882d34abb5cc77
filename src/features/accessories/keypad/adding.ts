import { hubProblem, keypadBleErrorKey } from '@/ble/keypads/error-key'
import { checkLockForSealed, pushLockAllowlist } from '@/ble/keypads/hub-update'
import { sendBindingToKeypad, sendPinsToKeypad } from '@/ble/keypads/keypad-codes'
import { readKeypadIdentity, readKeypadProof } from '@/ble/keypads/keypad-link'
import { type KeypadRecord, keypadsAPI } from '@/core/api/keypads'
import { currentSession } from '@/core/session/auth-store'
import type { TextKey } from '@/i18n/dictionaries/dictionary'
import { apiErrorMessage } from '@/i18n/error-texts'
import { tr } from '@/i18n/lookup'
import { errorBodyOf } from '@/lib/http-failure'
import { isRecord } from '@/lib/is-record'
import { reportMistake } from '@/lib/report-mistake'
import { hubKey, type Module } from '@/model/records/module'
import { ALLOWLIST_V3_FW, BLE_KEYPAD_TABLE_MIN_FW } from '@/protocol/firmware'
import { KP_ACK_FW, KP_SEALED_FW } from '@/protocol/keypad'
import { useStore } from '@/store/device-store'

/** What the person does next, or what the phone is doing. */
export type AddStep =
  | { is: 'scan' }
  | { is: 'confirm'; keypadId: string; error?: string }
  | { is: 'working'; phase: AddPhase }
  /** The code on the page is to be typed on the keypad. */
  | { is: 'pair'; keypad: KeypadRecord; error?: string }
  /** The keypad is there, and its hub doesn't know it yet. */
  | { is: 'lock'; keypad: KeypadRecord; error: string; needsFirmware: boolean }
  | { is: 'added'; keypad: KeypadRecord }

export type AddPhase = 'reading' | 'saving' | 'proving' | 'lock'

type Tell = (phase: AddPhase) => void

/** Why a step ended, in words for the person. */
class Stop extends Error {}

const stop = (key: TextKey) => new Stop(tr(key))
const notSaved = (failure: unknown) => new Stop(apiErrorMessage(failure, tr('keypad.err.save')))
const noKeypad = (failure: unknown) => stop(keypadBleErrorKey(failure, 'keypad'))

/** Throws once another account has signed in: what follows would be done in its name. */
function keepAccount() {
  const session = currentSession()
  return () => {
    if (currentSession() !== session) throw new Stop('')
  }
}

const orStop =
  (explain: (failure: unknown) => Stop) =>
  (failure: unknown): never => {
    throw explain(failure)
  }

/** Makes a keypad that was found known to the server, and brings it what it needs. Never fails. */
export async function addKeypad(hub: Module, keypadId: string, name: string, tell: Tell): Promise<AddStep> {
  const requireAccount = keepAccount()
  const { deviceId } = hub
  try {
    tell('reading')
    const { publicKeyHex, info } = await readKeypadIdentity(keypadId).catch(orStop(noKeypad))
    requireAccount()
    if (info.fw < KP_ACK_FW) throw stop('keypad.err.keypadFirmware')
    const mayBeSealed = info.fw >= KP_SEALED_FW
    const hubFirmware = useStore.getState().deviceFw[hubKey(hub)]
    if (mayBeSealed && hubFirmware !== undefined && hubFirmware < BLE_KEYPAD_TABLE_MIN_FW) {
      tell('lock')
      await requireSealable(hub)
      requireAccount()
    }

    tell('saving')
    const label = name.trim() || undefined
    let keypad = await keypadsAPI
      .create(deviceId, { public_key: publicKeyHex, label })
      .catch(async failure => {
        // Adding it may have been broken off before.
        const known = await keypadsAPI.list(deviceId).catch(() => [])
        const same = known.find(({ keypad_id }) => keypad_id.toUpperCase() === info.keypadId)
        if (!same) throw notSaved(failure)
        return same
      })
    requireAccount()
    if (keypad.trusted) return await updateHub(hub, keypad, tell)

    if (!mayBeSealed) {
      const pushed = await sendPinsToKeypad(keypad).catch(failure => {
        const key = keypadBleErrorKey(failure, 'keypad')
        throw stop(key === 'keypad.err.unreachable' ? 'keypad.err.oldCodes' : key)
      })
      if (!pushed.ok || !pushed.keypad) throw stop('keypad.err.oldCodes')
      return { is: 'pair', keypad: pushed.keypad }
    }

    if (keypad.fw_version !== info.fw)
      keypad = await keypadsAPI.update(deviceId, keypad.id, { fw_version: info.fw }).catch(orStop(notSaved))
    if (!keypad.sealed) {
      tell('lock')
      await requireSealable(hub)
      requireAccount()
      keypad = await keypadsAPI.get(deviceId, keypad.id).catch(() => keypad)
      if (!keypad.sealed) throw stop('keypad.err.save')
      tell('saving')
    }
    const { ok } = await sendBindingToKeypad(keypad).catch(orStop(noKeypad))
    if (!ok) throw stop('keypad.err.notApplied')
    return { is: 'pair', keypad }
  } catch (error) {
    return { is: 'confirm', keypadId, error: reasonOf(error) }
  }
}

async function requireSealable(hub: Module) {
  const problem = await checkLockForSealed(hub.deviceId, hub.canonicalId)
  if (problem) throw stop(problem)
}

/** The person has typed the code: takes the keypad's proof of that to the server. Never fails. */
export async function proveKeypad(hub: Module, keypad: KeypadRecord, tell: Tell): Promise<AddStep> {
  const requireAccount = keepAccount()
  let confirmed: KeypadRecord
  try {
    tell('proving')
    const proof = await readKeypadProof(keypad.keypad_id).catch(orStop(noKeypad))
    requireAccount()
    if (!proof) throw stop('keypad.err.noProof')
    confirmed = await keypadsAPI.confirm(hub.deviceId, keypad.id, proof).catch(async failure => {
      // The server may have agreed although its answer got lost.
      const now = await keypadsAPI.get(hub.deviceId, keypad.id).catch(() => undefined)
      if (now?.trusted) return now
      throw failure
    })
    requireAccount()
  } catch (error) {
    const body = errorBodyOf(error)
    const hasOldCodes = isRecord(body) && body.detail === 'keypad_not_cleared'
    const reason = reasonOf(error instanceof Stop ? error : notSaved(error))
    return hasOldCodes
      ? { is: 'confirm', keypadId: keypad.keypad_id, error: reason }
      : { is: 'pair', keypad, error: reason }
  }
  void useStore.getState().keypadsChanged(hub.id)
  return updateHub(hub, confirmed, tell)
}

/** Lets the hub know the keypad. Never fails. */
export async function updateHub(hub: Module, keypad: KeypadRecord, tell: Tell): Promise<AddStep> {
  tell('lock')
  const problem = await hubProblem(pushLockAllowlist(hub.deviceId, hub.canonicalId, keypad.sealed))
  const firmware = useStore.getState().deviceFw[hubKey(hub)]
  const needsFirmware = firmware !== undefined && firmware < ALLOWLIST_V3_FW
  const error = needsFirmware ? 'keypad.needsFirmware' : problem
  return error ? { is: 'lock', keypad, error: tr(error), needsFirmware } : { is: 'added', keypad }
}

function reasonOf(error: unknown): string {
  if (error instanceof Stop) return error.message
  reportMistake(error)
  return tr('common.error.generic')
}
