import { scanForDevices } from '@/ble/radio/scans'
import { idFromBleName, isAdvertisedClaimed } from '@/protocol/gatt'
import type { NearbyScan } from './search'

export interface NearbyHub {
  /** In capitals, however the hub writes it. */
  id: string
  /** What the phone calls the hub: with it nobody has to search again. */
  nativeId: string
  rssi: number | null
  /** Whether it says that it belongs to an account. */
  isClaimed: boolean | undefined
}

export const scanHubs: NearbyScan<NearbyHub> = (onFound, onError) =>
  scanForDevices((name, manufacturerData, rssi, nativeId) => {
    const id = idFromBleName(name)?.toUpperCase()
    if (id) onFound({ id, nativeId, rssi, isClaimed: isAdvertisedClaimed(manufacturerData) })
  }, onError)
