import { worldTime } from '../clock.ts'
import { type Code, type KeypadTable, keypadIdOf } from '../keypad-tables.ts'
import { keyIdOf } from '../tables.ts'
import { isActive } from './access.ts'
import type { Device } from './devices.ts'
import type { Server } from './index.ts'
import { versionOf } from './versions.ts'

export interface Keypad {
  id: number
  device: number
  public_key: string
  label: string
  fw_version?: number
  /** The version of its own codes that it has acknowledged. */
  acked_version: number | null
  trusted: boolean
  /** Shows whose keypad it is once it is typed there. */
  enrol_code: string
}

/** The digits themselves are gone once the code is saved. */
export interface KeypadCode {
  id: number
  keypad: number
  print: string
  user: number | null
  label: string
  valid_from: string | null
  valid_until: string | null
}

export const records = () => ({
  keypads: [] as Keypad[],
  keypadCodes: [] as KeypadCode[],
  /** Hubs that have had a keypad, and how often a lock-out was ended there. */
  keypadReleases: new Map<number, number>(),
  /** The keypad table that each hub last reported. */
  heldKeypadTables: new Map<number, number>(),
  /** Numbers of the log records that have come, by hub. */
  keypadLogs: new Map<number, Set<number>>(),
})

const SEALED_FIRMWARE = 4
const TABLE_FIRMWARE = 27

export const idOf = ({ public_key }: Keypad) => keypadIdOf(Buffer.from(public_key, 'hex'))

/** The hub checks the codes of such a keypad. */
export const isSealed = (keypad: Keypad, device: Device) =>
  (keypad.fw_version ?? 0) >= SEALED_FIRMWARE && device.ble_fw_version >= TABLE_FIRMWARE

export const keypadsOf = ({ records }: Server, device: Device) =>
  records.keypads.filter(keypad => keypad.device === device.id)

/** Another hub may have it then. */
export function forgetKeypad({ records }: Server, keypad: Keypad) {
  records.keypads = records.keypads.filter(other => other !== keypad)
  records.keypadCodes = records.keypadCodes.filter(code => code.keypad !== keypad.id)
}

export const keysOfKeypads = (server: Server, device: Device) =>
  keypadsOf(server, device)
    .filter(({ trusted }) => trusted)
    .map(({ public_key }) => keyIdOf(Buffer.from(public_key, 'hex')))

const seconds = (iso: string | null) => (iso ? Math.floor(Date.parse(iso) / 1000) : 0)

/** Until when a code counts; its person's access may end before it does. None where they may no longer open the door. */
export function endOf({ records }: Server, device: Device, { user, valid_until }: KeypadCode) {
  const grant = records.devices
    .find(({ id }) => id === device.id)
    ?.grants.find(({ account }) => account === user)
  if (user !== null && (!grant?.can_control_door || !isActive(grant))) return undefined
  const ends = [seconds(valid_until), seconds(grant?.valid_until ?? null)].filter(Boolean)
  return ends.length ? Math.min(...ends) : 0
}

function codesOf(server: Server, device: Device, keypad: Keypad): Code[] {
  const now = worldTime() / 1000
  return server.records.keypadCodes
    .filter(code => code.keypad === keypad.id)
    .flatMap(code => {
      const until = endOf(server, device, code)
      if (until === undefined || (until > 0 && until <= now)) return []
      return [{ print: code.print, id: code.id, from: seconds(code.valid_from), until }]
    })
}

/** The codes that the hub checks; none for a hub that never had a keypad. After the last one has gone, it is empty. */
export function keypadTable(server: Server, device: Device): KeypadTable | undefined {
  const releases = server.records.keypadReleases.get(device.id)
  if (releases === undefined || device.ble_fw_version < TABLE_FIRMWARE) return undefined
  const codes = keypadsOf(server, device)
    .filter(keypad => keypad.trusted && isSealed(keypad, device))
    .flatMap(keypad => codesOf(server, device, keypad))
  const version = versionOf(server, `keypads ${device.device_id}`, [
    codes,
    releases,
    keypadsOf(server, device).map(idOf),
  ])
  return { version, issuedAt: Math.floor(worldTime() / 1000), releases, codes }
}

/** What the keypad itself gets; a sealed one only learns whose it is. */
export function pinsOf(server: Server, device: Device, keypad: Keypad) {
  const codes = isSealed(keypad, device) ? [] : codesOf(server, device, keypad)
  const version = versionOf(server, `pins ${keypad.id}`, [codes, device.device_id])
  return { version, issuedAt: Math.floor(worldTime() / 1000), codes }
}

export function keypadRecord(server: Server, device: Device, keypad: Keypad) {
  const { public_key, enrol_code, ...fields } = keypad
  const hub = server.hubs.get(device.device_id)
  return {
    ...fields,
    keypad_id: idOf(keypad),
    enrol_code: keypad.trusted ? null : enrol_code,
    pin_version: pinsOf(server, device, keypad).version,
    sealed: isSealed(keypad, device),
    table_version: keypadTable(server, device)?.version ?? 0,
    lock_table_version: hub?.isOnline
      ? hub.keypads.table.version
      : (server.records.heldKeypadTables.get(device.id) ?? null),
  }
}
