import { base64ToBytes, bytesToBase64 } from '@/lib/bytes'
import type { BleDevice } from '@/platform'
import type { OtaChunk } from '@/protocol/firmware'
import { SVC_UUID } from '@/protocol/gatt'
import { disconnectDevice, type OpenLockOptions, openLock } from '../connect/connections'
import { suspendScan } from '../radio/scan-slot'
import { withTimeout } from '../radio/with-timeout'
import { dropWarm } from '../warm/warm-up'
import { cancelled, OtaError, toOtaError } from './ota-error'

export interface OtaProgress<Phase extends string> {
  phase: Phase
  /** Bytes. */
  sent: number
  total: number
}

export interface TransferOptions<Phase extends string> {
  /** Ends the transfer and closes its connection, also while a write hangs. */
  signal?: AbortSignal
  onProgress?(progress: OtaProgress<Phase>): void
}

/** Tells how far a transfer is, until it is cancelled. */
export const progressOf =
  <Phase extends string>(total: number, { signal, onProgress }: TransferOptions<Phase>) =>
  (phase: Phase, sent: number) => {
    if (!signal?.aborted) onProgress?.({ phase, sent, total })
  }

/** A device may erase its memory before it answers. After this it never will. */
const STEP_LIMIT_MS = 60_000
/** A radio that hangs doesn't carry the goodbye either. */
const GOODBYE_MS = 500
const ABORT = 3

/** Gives a transfer the radio for itself: no scan and no warm link. Every failure is an `OtaError`. */
export async function transfer<T>(run: () => Promise<T>): Promise<T> {
  const resumeScan = suspendScan()
  try {
    dropWarm()
    return await run()
  } catch (error) {
    throw toOtaError(error)
  } finally {
    resumeScan()
  }
}

/** The characteristics of a hub that take an image: its own, or those that pass it on to the door sensor. */
export interface ImagePort {
  /** As its failures call it. */
  name: string
  control: string
  data: string
}

/** Connects to a hub for an image, and closes the connection after it. */
export async function withImageLink<T>(
  hubId: string,
  port: ImagePort,
  { signal, ...options }: Pick<OpenLockOptions, 'forFirmwareUpdate'> & { signal?: AbortSignal },
  use: (link: ImageLink) => Promise<T>,
): Promise<T> {
  // The warm link may have been to this hub, and may still carry the command to its door.
  const device = await openLock(hubId, undefined, { ...options, signal, waitForOthers: true })
  const link = new ImageLink(device, port, signal)
  let stop = () => {}
  const aborted = new Promise<never>((_, reject) => {
    stop = () => reject(cancelled())
    signal?.addEventListener('abort', stop)
  })
  try {
    link.checkAborted()
    return await Promise.race([aborted, use(link)])
  } finally {
    signal?.removeEventListener('abort', stop)
    if (signal?.aborted) await withTimeout(link.command(ABORT), 'abort', GOODBYE_MS).catch(() => {})
    await disconnectDevice(device).catch(() => {})
  }
}

export class ImageLink {
  constructor(
    readonly device: BleDevice,
    readonly port: ImagePort,
    readonly signal?: AbortSignal,
  ) {}

  command = (opcode: number, manifest?: Uint8Array) =>
    this.#write(this.port.control, Uint8Array.of(opcode, ...(manifest ?? [])), true)

  /** What the device says of the transfer. */
  status = async (): Promise<{ state: number; error: number }> => {
    const reading = this.device.read(SVC_UUID, this.port.control)
    const [state, error, ...received] = base64ToBytes((await this.#limited(reading, 'status')) ?? '')
    if (state === undefined || error === undefined || received.length < 4)
      throw new OtaError('failed', `Short ${this.port.name} status read`)
    return { state, error }
  }

  /** What still runs when the transfer is cancelled must not go on. */
  checkAborted() {
    if (this.signal?.aborted) throw cancelled()
  }

  /**
   * Hands over chunks without waiting for each: the radio has work also while the app is busy. It waits where the hub
   * acknowledges, so that the phone never runs far ahead.
   */
  async send(image: Uint8Array, chunks: readonly OtaChunk[], onSent: (sent: number) => void): Promise<void> {
    const underWay: Promise<void>[] = []
    for (const { offset, length, withResponse } of chunks) {
      // Else the phone has the hub acknowledge all chunks that still wait, too, and the image takes twice as long.
      if (withResponse) await Promise.all(underWay.splice(0))
      this.checkAborted()
      const end = offset + length
      const written = this.#write(this.port.data, image.subarray(offset, end), withResponse)
      underWay.push(written.then(() => onSent(end)))
      if (withResponse) await Promise.all(underWay.splice(0))
    }
    await Promise.all(underWay)
  }

  #write(characteristic: string, value: Uint8Array, withResponse: boolean) {
    const writing = this.device.write(SVC_UUID, characteristic, bytesToBase64(value), withResponse)
    return this.#limited(writing, `write ${characteristic.slice(4, 8)}`)
  }

  #limited = <T>(operation: Promise<T>, step: string) => withTimeout(operation, step, STEP_LIMIT_MS)
}
