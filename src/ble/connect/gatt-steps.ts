import { base64ToBytes } from '@/lib/bytes'
import type { BleCharacteristic, BleDevice } from '@/platform'
import { INFO_UUID, SVC_UUID } from '@/protocol/gatt'
import { ProximityError } from '../radio/proximity-error'
import { withTimeout } from '../radio/with-timeout'

/** The value of a characteristic; an empty one is an answer, too. */
export const readValue = async (device: BleDevice, service: string, characteristic: string, step: string) =>
  base64ToBytes((await withTimeout(device.read(service, characteristic), step)) ?? '')

/** For a characteristic that always holds something. */
export async function readBytes(
  device: BleDevice,
  characteristic: string,
  service = SVC_UUID,
): Promise<Uint8Array> {
  const step = `read ${characteristic.slice(4, 8)}`
  const bytes = await readValue(device, service, characteristic, step)
  if (bytes.length === 0)
    throw new ProximityError('failed', 'Empty characteristic read', undefined, undefined, step)
  return bytes
}

/** The hub's info text: one character for each byte. */
export const readInfoText = async (device: BleDevice) =>
  String.fromCharCode(...(await readBytes(device, INFO_UUID)))

/** Asks for that MTU. A device that doesn't grant it keeps the one it has. */
export async function mtuAtLeast(device: BleDevice, mtu: number): Promise<void> {
  if (device.mtu < mtu) await withTimeout(device.requestMtu(mtu), 'mtu').catch(() => {})
}

const listings = new WeakMap<BleDevice, BleCharacteristic[]>()

/** What the hub's service offers. It can't change during a connection, so a warm link answers from memory. */
export async function hubCharacteristics(device: BleDevice): Promise<BleCharacteristic[]> {
  const known = listings.get(device)
  if (known) return known
  const listing = await withTimeout(device.characteristics(SVC_UUID), 'list unlock characteristics')
  listings.set(device, listing)
  return listing
}
