/*
 * Finds keypads by radio, connects to one, makes sure that it is the right one and then reads from
 * it or writes its codes. Each such talk goes through `withKeypad`, which holds back scanning,
 * opens the link and verifies the keypad, then disconnects and lets scans resume even after a
 * failure. The address and the state of the clock go to the saved notes, so that a later
 * connection can try without a scan. `pushKeypadPins` adds a check of the blob before the talk and
 * a wait for the keypad's confirmation after the writes.
 */
import { serverNowMs } from '@/core/session/server-clock'
import { base64ToBytes, bytesToBase64, bytesToHex } from '@/lib/bytes'
import { pause } from '@/lib/pause'
import { keypadClockOk } from '@/model/keypads/sync-state'
import type { BleDevice } from '@/platform'
import {
  type KeypadInfo,
  KP_ACK_FW,
  KP_ACK_LEN,
  KP_ACK_UUID,
  KP_INFO_UUID,
  KP_PINS_UUID,
  KP_PROOF_LEN,
  KP_PROOF_UUID,
  KP_PUBKEY_UUID,
  KP_SEALED_FW,
  KP_SVC_UUID,
  keypadAckVersion,
  keypadBleName,
  keypadIdFromBleName,
  keypadIdFromPubkey,
  keypadPinsMtuWanted,
  parseKeypadInfo,
  parsePinBlobHeader,
  planKeypadPinChunks,
} from '@/protocol/keypad'
import { connect, disconnectDevice, hasConnection, requireRadio } from '../connect/connections'
import { isConservativePhone } from '../connect/conservative-phone'
import { mtuAtLeast, readBytes, readValue } from '../connect/gatt-steps'
import { ensureLocation } from '../radio/permissions'
import { type BleIssue, ProximityError } from '../radio/proximity-error'
import { suspendScan } from '../radio/scan-slot'
import { scanForDevices, scanForLock } from '../radio/scans'
import { withTimeout } from '../radio/with-timeout'
import { keypadNotes, noteKeypad } from './keypad-notes'

const NOT_FOUND = 'Keypad not found nearby'

/** Reports every advertisement of a keypad. Answers how to stop. */
export const scanKeypads = (
  onKeypad: (keypadId: string, rssi: number | null) => void,
  onError: (issue: BleIssue | 'scan_error') => void = () => {},
): (() => void) =>
  scanForDevices((name, _data, rssi, nativeId) => {
    const keypadId = keypadIdFromBleName(name)
    if (!keypadId) return
    noteKeypad(keypadId, { nativeId })
    onKeypad(keypadId, rssi)
  }, onError)

/** Connects to a keypad where it was last seen, else where a scan finds it. */
async function openKeypad(keypadId: string, mayScan: boolean): Promise<BleDevice> {
  const { nativeId } = await withTimeout(keypadNotes(keypadId), 'remembered keypad')
  // Comes before the radio is asked for, so a keypad without a noted address fails at once where
  // no scan is allowed.
  if (!nativeId && !mayScan) throw new ProximityError('failed', NOT_FOUND)
  await requireRadio()
  const conservative = await isConservativePhone()

  async function open(address: string) {
    // The connection of the step before may still be ending.
    const device = await connect(address, 6000, 7000, { conservative, waitForOthers: true })
    try {
      await withTimeout(device.discover(), 'discover')
      return device
    } catch (error) {
      // The caller never gets this device, so its connection has to be ended here.
      await disconnectDevice(device).catch(() => {})
      throw error
    }
  }

  if (nativeId) {
    try {
      return await open(nativeId)
    } catch (error) {
      // A noted address may be out of date, so a failure leads on to a scan, except while that
      // address still has a connection.
      if (!mayScan || hasConnection(nativeId)) throw error
    }
  }
  await withTimeout(ensureLocation(), 'location')
  const found = await scanForLock(keypadBleName(keypadId), NOT_FOUND)
  noteKeypad(keypadId, { nativeId: found.id })
  return open(found.id)
}

interface OpenKeypad {
  device: BleDevice
  publicKey: Uint8Array
  info: KeypadInfo
}

/** Talks to the keypad once it has shown that it is the one. */
async function withKeypad<T>(
  keypadId: string,
  talk: (keypad: OpenKeypad) => T | Promise<T>,
  { mayScan = true } = {},
): Promise<T> {
  const resumeScan = suspendScan()
  try {
    const device = await openKeypad(keypadId, mayScan)
    try {
      return await talk({ device, ...(await verify(device, keypadId)) })
    } finally {
      await disconnectDevice(device).catch(() => {})
    }
  } finally {
    resumeScan()
  }
}

/**
 * The scan goes by name alone, so the id is derived from the public key here and has to match both
 * the id asked for and the one in the info text. The clock is noted only after that, under an id
 * that has been confirmed.
 */
async function verify(device: BleDevice, keypadId: string) {
  const publicKey = await readBytes(device, KP_PUBKEY_UUID, KP_SVC_UUID)
  const info = await readInfo(device)
  const id = keypadIdFromPubkey(publicKey)
  if (!info || id !== keypadId.toUpperCase() || id !== info.keypadId)
    throw new ProximityError('failed', 'keypad-identity')
  noteClock(info)
  return { publicKey, info }
}

const readInfo = async (device: BleDevice) =>
  parseKeypadInfo(String.fromCharCode(...(await readBytes(device, KP_INFO_UUID, KP_SVC_UUID))))

const noteClock = (info: KeypadInfo) =>
  noteKeypad(info.keypadId, { clockOk: keypadClockOk(info, serverNowMs()) })

export interface KeypadIdentity {
  publicKeyHex: string
  info: KeypadInfo
}

export const readKeypadIdentity = (keypadId: string): Promise<KeypadIdentity> =>
  withKeypad(keypadId, ({ publicKey, info }) => ({ publicKeyHex: bytesToHex(publicKey), info }))

/** What the keypad has made of the code that was typed on it; nothing until then. */
export const readKeypadProof = (keypadId: string): Promise<string | undefined> =>
  withKeypad(keypadId, async ({ device }) => {
    const proof = await readValue(device, KP_SVC_UUID, KP_PROOF_UUID, 'read proof')
    return proof.length === KP_PROOF_LEN ? bytesToHex(proof) : undefined
  })

/** Asks a keypad how it is, if it is where it was last seen. */
export const checkKeypad = (keypadId: string): Promise<KeypadInfo> =>
  withKeypad(keypadId, ({ info }) => info, { mayScan: false })

export interface KeypadPush {
  /** The keypad's word for the server that it took the codes. Newer ones give none. */
  ackHex?: string
  info?: KeypadInfo
}

/**
 * The first read comes without a pause, so six reads take five pauses: 2.5 seconds besides the
 * reads themselves.
 */
const POLLS = 6
const POLL_MS = 500

/** Brings a keypad what the server has made for it. Whether it took that, `info` tells by its version. */
export async function pushKeypadPins(keypadId: string, pins: string, version: number): Promise<KeypadPush> {
  const blob = base64ToBytes(pins)
  const header = parsePinBlobHeader(blob)
  // An unreadable header fails here too, since its missing id equals no id. Nothing has been
  // connected yet.
  if (header?.keypadId !== keypadId.toUpperCase() || header.version !== version)
    throw new ProximityError('failed', 'keypad-blob')

  return withKeypad(keypadId, async ({ device, info: { fw } }) => {
    if (fw < KP_ACK_FW) throw new ProximityError('failed', 'keypad-firmware')
    // Comes before the chunks are planned, because the plan depends on the MTU that the link has
    // by then.
    await mtuAtLeast(device, keypadPinsMtuWanted(blob.length))
    for (const chunk of planKeypadPinChunks(blob, device.mtu))
      await withTimeout(device.write(KP_SVC_UUID, KP_PINS_UUID, bytesToBase64(chunk), true), 'write pins')

    const push = fw >= KP_SEALED_FW ? await takenByInfo(device, version) : await takenByAck(device, version)
    // Taking the codes can set the keypad's clock, so the note made by `verify` may be out of date
    // by now.
    if (push.info) noteClock(push.info)
    return push
  })
}

/**
 * Info that can't be parsed counts as version 0. After the last read the info is returned even if
 * its version is too old.
 */
async function takenByInfo(device: BleDevice, version: number): Promise<KeypadPush> {
  const info = await poll(
    () => readInfo(device),
    read => (read?.pinVersion ?? 0) >= version,
  )
  return { info }
}

/**
 * An ack without a version counts as -1, so it doesn't even pass for version 0. The ack returned
 * may be that of an earlier push: asked for version 2, a keypad that keeps version 1 is read six
 * times and its old ack comes back. Having `ackHex` therefore doesn't mean that these codes were
 * taken.
 */
async function takenByAck(device: BleDevice, version: number): Promise<KeypadPush> {
  const ack = await poll(
    () => readValue(device, KP_SVC_UUID, KP_ACK_UUID, 'read ack'),
    read => (keypadAckVersion(read) ?? -1) >= version,
  )
  return { ackHex: ack.length === KP_ACK_LEN ? bytesToHex(ack) : undefined, info: await readInfo(device) }
}

/** Reads until what was read is enough, or for a few seconds. */
async function poll<T>(read: () => Promise<T>, isEnough: (value: T) => boolean): Promise<T> {
  let value = await read()
  for (let polls = 1; polls < POLLS && !isEnough(value); polls++) {
    await pause(POLL_MS)
    value = await read()
  }
  return value
}
