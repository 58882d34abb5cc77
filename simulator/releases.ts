/**
 * Firmware releases. The app passes image and manifest on unread, so their layout is the world's own affair: this file
 * is where server and devices agree on it.
 *
 * manifest      version u16 · SHA-256 of the raw image (32)
 */
import { createHash } from 'node:crypto'
import { deflateRawSync, inflateRawSync } from 'node:zlib'

export interface Release {
  version: number
  image: Uint8Array
  notes: string
}

/** An image that can be packed to half its size. */
export const newRelease = (version: number, size = 60_000): Release => ({
  version,
  image: Uint8Array.from({ length: size }, (_, i) => (i % 2 ? version : (i * i) >> 7)),
  notes: '',
})

export const hashOf = (image: Uint8Array) => createHash('sha256').update(image).digest('hex')

export function writeManifest({ version, image }: Pick<Release, 'version' | 'image'>): Uint8Array {
  return Uint8Array.from([version >> 8, version & 255, ...Buffer.from(hashOf(image), 'hex')])
}

/** Which version arrived; none when the image isn't the one of the manifest. */
export function arrivedVersion(manifest: Uint8Array, image: Uint8Array): number | undefined {
  const version = (manifest[0]! << 8) | manifest[1]!
  return Buffer.compare(writeManifest({ version, image }), manifest) === 0 ? version : undefined
}

export const pack = (image: Uint8Array): Uint8Array => deflateRawSync(image)

export function unpack(packed: Uint8Array): Uint8Array | undefined {
  try {
    return inflateRawSync(packed)
  } catch {
    return undefined
  }
}
