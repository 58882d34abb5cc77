/** What the door characteristic tells; a short value tells less. */
export interface DoorReading {
  /** Null when the hub can't tell: for any byte but 0 and 1. */
  open: boolean | null
  paired?: boolean
  /** The hub hears a sensor that it could pair. */
  candidate?: boolean
  /** The hub waits for the sensor to confirm its release. */
  releasing?: boolean
  battMv?: number
  /** The hub's command counter, and its verdict on that command. */
  cmd?: number
  verdict?: number
  fwVer?: number
}

export const parseDoorByte = (byte: number | undefined) => (byte === 1 ? true : byte === 0 ? false : null)

export function parseDoorValue(bytes: Uint8Array): DoorReading {
  const view = new DataView(bytes.buffer, bytes.byteOffset, bytes.length)
  const reading: DoorReading = { open: parseDoorByte(bytes[0]) }
  if (bytes.length >= 2) {
    const flags = view.getUint8(1)
    reading.paired = (flags & 1) !== 0
    reading.candidate = (flags & 2) !== 0
    reading.releasing = (flags & 4) !== 0
  }
  // The hub sends 0 for a battery or a firmware that it doesn't know.
  if (bytes.length >= 4 && view.getUint16(2)) reading.battMv = view.getUint16(2)
  if (bytes.length >= 9) {
    reading.cmd = view.getUint32(4)
    reading.verdict = view.getUint8(8)
  }
  if (bytes.length >= 11 && view.getUint16(9)) reading.fwVer = view.getUint16(9)
  return reading
}
