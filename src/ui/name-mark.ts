import { withoutMarks } from '@/lib/unseen-marks'

/** A phone number in place of a name. */
const NUMBER_START = /^[0-9۰-۹+]/

/** The first character of a name, or none when a letter would say nothing. */
export function initial(name: string): string | undefined {
  const plain = withoutMarks(name).trim()
  // By code points: half of an emoji is a box.
  return NUMBER_START.test(plain) ? undefined : [...plain][0]
}

/** The same name has the same place in the palette everywhere. */
export function paletteIndex(name: string, colours: number): number {
  let hash = 0
  for (let at = 0; at < name.length; at++) hash = (Math.imul(hash, 31) + name.charCodeAt(at)) | 0
  return Math.abs(hash) % colours
}
