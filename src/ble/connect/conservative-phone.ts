import { storage } from '@/platform'
import { ProximityError } from '../radio/proximity-error'

const KEY = 'ble_conservative'

/** Some phones lose links that are opened fast and with a large MTU. Once seen, such a phone stays marked for good. */
let mark: Promise<boolean> | undefined

export function isConservativePhone(): Promise<boolean> {
  mark ??= storage.getItem(KEY).then(
    value => value === '1',
    () => false,
  )
  return mark
}

export function markConservativePhone(): void {
  mark = Promise.resolve(true)
  storage.setItem(KEY, '1').catch(() => {})
}

/** Whether an unlock that failed before its command went out may be tried once more over a new connection. */
export function isRetryableLinkError(error: unknown): error is ProximityError {
  if (!(error instanceof ProximityError) || error.delivery !== 'pre-write') return false
  if (/^(sign|cleanup|connect|pre-write)/.test(error.message)) return false
  return error.message.endsWith(' timed out') || /\[201[/\]]/.test(error.message)
}

/** A person who takes long over a prompt, or a slow phone, says nothing about the link. */
export const isLinkToBlame = (error: ProximityError) =>
  !/^(permissions|location|adapter state|phone settings|remembered device) /.test(error.message)
