import { randomId } from '@/lib/random-id'
import { savedText } from '@/lib/saved-record'

const stored = savedText('ble_unlock_log_install_id')
let installId: Promise<string> | undefined
let made = 0

/** Names an event for good, whatever becomes of the app before the server has heard of it. */
export async function newEntryId(at: number): Promise<string> {
  const count = (made++).toString(36)
  installId ??= loadInstallId()
  return `${await installId}-${at.toString(36)}-${count}`
}

async function loadInstallId() {
  const fresh = randomId(16)
  try {
    const known = await stored.read()
    if (!known) await stored.write(fresh)
    return known || fresh
  } catch {
    return fresh
  }
}
