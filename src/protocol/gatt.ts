import { base64ToBytes } from '@/lib/bytes'

/** Hubs, keypads and the capture tool number their services and characteristics alike. */
export const uuid = (id: string) => `6e40${id}-b5a3-f393-e0a9-e50e24dcca9e`

/** The hub's one service; every characteristic below belongs to it. */
export const SVC_UUID = uuid('0001')
export const NONCE_UUID = uuid('0002')
export const UNLK_UUID = uuid('0003')
export const ALLOW_UUID = uuid('0004')
export const INFO_UUID = uuid('0005')
export const RSLT_UUID = uuid('0006')
export const OTA_CTRL_UUID = uuid('0007')
export const OTA_DATA_UUID = uuid('0008')
export const DOOR_UUID = uuid('0009')
// For the door sensor's firmware, which the hub passes on.
export const SNO_CTRL_UUID = uuid('000a')
export const SNO_DATA_UUID = uuid('000b')
export const LOG_UUID = uuid('000d')

/** A read of the keypad log that is shorter than one record means that nothing is left. */
export const LOG_RECORD_LEN = 128

export const BLE_NAME_PREFIX = 'Sorvand-'

export const bleNameFor = (hubId: string) => BLE_NAME_PREFIX + hubId

/** The hub id in an advertised name, in the letter case that the hub uses. */
export function idFromBleName(name: string | null | undefined): string | undefined {
  if (!name?.startsWith(BLE_NAME_PREFIX)) return undefined
  const id = name.slice(BLE_NAME_PREFIX.length)
  return /^[0-9a-f]{8}$/i.test(id) ? id : undefined
}

/** Whether an account has claimed the advertising hub; undefined when its manufacturer data doesn't tell. */
export function isAdvertisedClaimed(manufacturerData: string | null | undefined): boolean | undefined {
  const bytes = base64ToBytes(manufacturerData ?? '')
  if (bytes.length !== 3 || bytes[0] !== 0xff || bytes[1] !== 0xff) return undefined
  return bytes[2] === 1 ? true : bytes[2] === 0 ? false : undefined
}

/** Hubs and the server write hub ids in letter cases of their own. */
export const sameHub = (a: string, b: string) => a.toLowerCase() === b.toLowerCase()
