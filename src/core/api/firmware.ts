import { base64ToBytes } from '@/lib/bytes'
import { client, type RequestLimits } from '../session/http-client'

/** An update counts as done once the hub's new number has come to `/fw-version/`. */
export interface FirmwareRelease {
  version: number
  /** Bytes of the image. */
  size: number
  sha256: string
  manifest: Uint8Array
  notes: string
}

export interface FirmwareDownload {
  version: number
  bytes: Uint8Array
  encoding: 'raw' | 'deflate'
}

const HUB = '/devices/firmware/latest/'
const SENSOR = '/devices/firmware/sensor/latest/'
/** The server then withholds releases that this app can't drive. */
const HUB_HEADERS = { 'X-Firmware-Requirements': '1' }

export const getFirmwareLatest = () => getRelease(HUB, HUB_HEADERS)
export const getSensorFirmwareLatest = () => getRelease(SENSOR)

/** A slow line takes longer than other requests may: the caller says for how long it waits. */
export async function getFirmwareImage(
  deflate = false,
  limits: RequestLimits = {},
): Promise<FirmwareDownload> {
  const wanted = deflate ? 'deflate' : undefined
  const { encoding, ...image } = await getImage(HUB, HUB_HEADERS, wanted, limits)
  return { ...image, encoding: encoding === 'deflate' ? 'deflate' : 'raw' }
}

export async function getSensorFirmwareImage(): Promise<Omit<FirmwareDownload, 'encoding'>> {
  const { version, bytes } = await getImage(SENSOR)
  return { version, bytes }
}

async function getRelease(path: string, headers = {}): Promise<FirmwareRelease> {
  const { data } = await client.get(path, { headers })
  const { version, size, sha256, manifest, notes } = data
  return { version, size, sha256, manifest: base64ToBytes(manifest), notes }
}

async function getImage(path: string, headers = {}, encoding?: string, limits: RequestLimits = {}) {
  const { data } = await client.get(`${path}image/`, { headers, params: { encoding }, ...limits })
  return { version: data.version, bytes: base64ToBytes(data.image), encoding: data.encoding }
}
