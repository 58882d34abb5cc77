import { type KeypadRecord, keypadsAPI } from '@/core/api/keypads'
import { httpStatusOf } from '@/lib/http-failure'
import { pushKeypadPins } from './keypad-link'

type Target = Pick<KeypadRecord, 'id' | 'device' | 'keypad_id'>

export interface KeypadPushResult {
  ok: boolean
  /** As the server has it once it knows that the keypad took its codes. */
  keypad?: KeypadRecord
}

async function push({ device, id, keypad_id }: Target) {
  const { blob, version } = await keypadsAPI.pinBlob(device, id)
  return { version, ...(await pushKeypadPins(keypad_id, blob, version)) }
}

/** Tells a keypad which hub it belongs to: that hub checks its codes. */
export async function sendBindingToKeypad(keypad: Target): Promise<KeypadPushResult> {
  const { info, version } = await push(keypad)
  return { ok: (info?.pinVersion ?? 0) >= version }
}

/** Brings a keypad that checks codes itself the latest ones. */
export async function sendPinsToKeypad(keypad: Target): Promise<KeypadPushResult> {
  const { version, ackHex } = await push(keypad)
  if (!ackHex) return { ok: false }
  const record = await keypadsAPI.ack(keypad.device, keypad.id, ackHex).catch(error => {
    if (httpStatusOf(error) !== 409) throw error
  })
  return record ? { ok: (record.acked_version ?? 0) >= version, keypad: record } : { ok: false }
}
