import { savedText } from '@/lib/saved-record'
import { isLinkLost, isNotConnected, ProximityError, rootCause, TimeUp } from '../radio/proximity-error'
import { waitBriefly } from '../radio/with-timeout'

/** Some phones lose links that are opened fast and with a large MTU. Once seen, such a phone stays marked for good. */
const stored = savedText('ble_conservative')
let isMarked = false
let reading: Promise<void> | undefined

export async function isConservativePhone(): Promise<boolean> {
  reading ??= waitBriefly(
    stored.read().then(mark => {
      isMarked ||= mark === '1'
    }),
  )
  await reading
  return isMarked
}

export function markConservativePhone(): void {
  isMarked = true
  stored.write('1').catch(() => {})
}

/** Another connection would not help with these, nor where the phone's own key has failed. */
const FINAL_STEPS = new Set(['connect', 'cleanup pending'])
/** A person who takes long over a prompt, or a slow phone, says nothing about the link. */
const PHONE_STEPS = new Set(['permissions', 'location', 'adapter state'])

/** Whether an unlock that failed before its command went out may be tried once more over a new connection. */
export function isRetryableLinkError(error: unknown): error is ProximityError {
  if (!(error instanceof ProximityError) || error.delivery !== 'pre-write') return false
  if (error.why === 'no signature' || FINAL_STEPS.has(error.step ?? '')) return false
  return rootCause(error) instanceof TimeUp || isLinkLost(error)
}

/** A link that was open and is gone says nothing about how it was opened. */
export const isLinkToBlame = (error: ProximityError) =>
  !PHONE_STEPS.has(error.step ?? '') && !isNotConnected(error)
