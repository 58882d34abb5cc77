import { safely } from '@/lib/safely'
import type { DoorReading } from '@/protocol/door-value'
import type { NetState } from '@/protocol/info-text'

export type FwListener = (
  hubId: string,
  firmware: number,
  allowlistVersion: number,
  net: NetState | undefined,
  infoText: string,
  boot: string | undefined,
  uptime: number,
  fresh: boolean,
) => void
/** Told a reading, or null when the live feed of that hub has stopped. */
export type DoorListener = (hubId: string, reading: DoorReading | null, live: boolean) => void
export type RssiSink = (hubId: string, rssi: number) => void

// What the link learns about hubs goes to one receiver of each kind.
let fwListener: FwListener | undefined
let doorListener: DoorListener | undefined
let rssiSink: RssiSink | undefined

export function setFwListener(listener: FwListener): void {
  fwListener = listener
}
export function setDoorListener(listener: DoorListener): void {
  doorListener = listener
}
export function setLinkRssiSink(sink: RssiSink): void {
  rssiSink = sink
}

export const tellFw: FwListener = (...report) => safely(() => fwListener?.(...report))
export const tellDoor: DoorListener = (...report) => safely(() => doorListener?.(...report))
export const tellRssi: RssiSink = (...report) => safely(() => rssiSink?.(...report))
export const hasRssiSink = () => rssiSink !== undefined
