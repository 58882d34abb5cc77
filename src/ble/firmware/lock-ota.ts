import type { FirmwareDownload } from '@/core/api/firmware'
import { pause } from '@/lib/pause'
import { withTimeInFront } from '@/lib/time-in-front'
import { BLE_OTA_DEFLATE_MIN_FW, planOtaChunks } from '@/protocol/firmware'
import { OTA_CTRL_UUID, OTA_DATA_UUID } from '@/protocol/gatt'
import { parseInfoFwVersion } from '@/protocol/info-text'
import { disconnectDevice, openLock } from '../connect/connections'
import { readInfoText } from '../connect/gatt-steps'
import { cancelled, OtaError } from './ota-error'
import { type ImageLink, progressOf, type TransferOptions, transfer, withImageLink } from './transfer'

export interface FirmwareImage extends FirmwareDownload {
  /** Belongs to the release and goes to the hub unread. */
  manifest: Uint8Array
}

export type OtaPhase = 'connecting' | 'sending' | 'restarting' | 'verifying'

const PORT = { name: 'OTA', control: OTA_CTRL_UUID, data: OTA_DATA_UUID }
const BEGIN = { raw: 1, deflate: 4 }
const END = 2
const BEGUN = 1
const ENDED = 2
/** The hub needs an image that isn't packed. */
export const NEEDS_RAW_IMAGE = 13

const VERIFY_MS = 20_000
const LOOK_PAUSE_MS = 1500

/** Brings a hub new firmware and waits until it runs it. Answers the version that runs then. */
export const runOta = (
  hubId: string,
  image: FirmwareImage,
  options: TransferOptions<OtaPhase> = {},
): Promise<number> =>
  transfer(async () => {
    const total = image.bytes.length
    const tell = progressOf(total, options)
    const { signal } = options

    tell('connecting', 0)
    const running = await withImageLink(hubId, PORT, { signal, forFirmwareUpdate: true }, async link => {
      const version = await readInfoText(link.device).then(parseInfoFwVersion, () => 0)
      if (version >= image.version) return version
      await sendImage(link, image, version, sent => tell('sending', sent))
      tell('restarting', total)
    })
    if (running !== undefined) return running

    tell('verifying', total)
    return verify(hubId, image.version, signal)
  })

async function sendImage(
  link: ImageLink,
  { bytes, encoding, manifest }: FirmwareImage,
  running: number,
  onSent: (sent: number) => void,
) {
  if (encoding === 'deflate' && running < BLE_OTA_DEFLATE_MIN_FW)
    throw new OtaError('failed', 'Lock needs the uncompressed image', NEEDS_RAW_IMAGE)

  await link.command(BEGIN[encoding], manifest)
  const begun = await link.status()
  if (begun.state !== BEGUN) throw refused('OTA begin rejected', begun.error)
  onSent(0)
  await link.send(bytes, planOtaChunks(bytes.length, link.device.mtu), onSent)
  // The hub may restart before it has answered. Whether it runs the new version turns out then.
  const ended = await link
    .command(END)
    .then(link.status)
    .catch(() => undefined)
  link.checkAborted()
  if (ended && ended.state !== ENDED) throw refused('OTA end failed', ended.error)
}

export const refused = (what: string, code: number) => new OtaError('failed', `${what} (err ${code})`, code)

/** The hub restarts, and may come back with what it had before. */
const verify = (hubId: string, wanted: number, signal?: AbortSignal): Promise<number> =>
  withTimeInFront(VERIFY_MS, async isTimeUp => {
    while (!isTimeUp()) {
      await pause(LOOK_PAUSE_MS)
      if (signal?.aborted) throw cancelled()
      const version = await runningVersion(hubId, signal).catch(() => 0)
      if (version >= wanted) return version
    }
    throw new OtaError('failed', 'Could not verify the new firmware version')
  })

async function runningVersion(hubId: string, signal?: AbortSignal) {
  const device = await openLock(hubId, undefined, { forFirmwareUpdate: true, signal })
  return readInfoText(device)
    .then(parseInfoFwVersion)
    .finally(() => disconnectDevice(device).catch(() => {}))
}
