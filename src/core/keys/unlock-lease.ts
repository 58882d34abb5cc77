import { savedText } from '@/lib/saved-record'
import { DAY_MS, HOUR_MS, MINUTE_MS } from '@/lib/time'
import { nativeLeaseFresh, setUnlockLease } from './native-unlock'

/** For how long after the server's last answer the phone may open doors by itself. */
export const LEASE_MS = DAY_MS

const stored = savedText('unlock_lease_at')
const STORE_EVERY_MS = 5 * MINUTE_MS
const TOP_UP_AFTER_MS = 12 * HOUR_MS
/** Each hold asks the server as it begins, and may then look for its hub for some 15 seconds. */
const HEARD_MS = 30_000

let answeredAt = 0
let storedAt = 0

/** Called for every successful answer of the server. */
export function markAuthed() {
  const now = Date.now()
  answeredAt = now
  // The distance counts: after the clock was set back, the stored time lies ahead.
  if (nativeLeaseFresh() !== false && Math.abs(now - storedAt) < STORE_EVERY_MS) return
  storedAt = now
  stored.write(String(now)).catch(() => {})
  setUnlockLease(now + LEASE_MS)
}

/**
 * Takes over the lease of the last run, unless this run has had an answer already. Where none is stored, a signed-in
 * user begins with a whole one.
 */
export async function hydrateLease(signedIn: boolean) {
  const saved = await stored.read().catch(() => undefined)
  if (answeredAt) return
  if (saved !== undefined) {
    answeredAt = Number.parseInt(saved, 10) || 0
    if (nativeLeaseFresh() === null) setUnlockLease(answeredAt + LEASE_MS)
  } else if (signedIn) markAuthed()
}

/** Hands the lease to a native part that has forgotten it: holds ask there how old it is. */
export function restoreNativeLease(): void {
  if (answeredAt > 0) setUnlockLease(answeredAt + LEASE_MS)
}

export function isLeaseFresh(): boolean {
  return nativeLeaseFresh() ?? isWithin(LEASE_MS)
}

/** When the server last answered: a phone that has been without network since then can't tell which hubs are online. */
export const heardServerAt = () => answeredAt

/** Whether the phone has a connection to the server, as its last answer tells. */
export const hearsServer = () => isWithin(HEARD_MS)

export function leaseNeedsTopUp(): boolean {
  return nativeLeaseFresh() === false || !isWithin(TOP_UP_AFTER_MS)
}

function isWithin(ms: number) {
  const age = Date.now() - answeredAt
  return age >= 0 && age < ms
}
