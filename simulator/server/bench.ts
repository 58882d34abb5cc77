import { toBase64 } from '../bytes.ts'
import { EVERY_SCOPE, type KeyList, writeKeyList } from '../tables.ts'
import { owns } from './access.ts'
import { fieldError, forbidden, Refusal, readBody } from './answers.ts'
import type { Server } from './index.ts'
import type { App } from './subject.ts'

/** By hub: the version of the last list that went to a tester. */
export const records = () => ({ benchLists: new Map<string, number>() })

/** Testers try boards that belong to nobody: a list with their keys, and in the end an empty one. */
export function requests(app: App, server: Server) {
  const { records } = server
  app.post('/devices/bench-allowlist/', async c => {
    const { account } = c.var
    if (!account.is_tester && !account.is_platform_admin) throw forbidden()
    const { device_id, wipe, min_version } = await readBody(c)
    const hub = typeof device_id === 'string' ? device_id.toLowerCase() : ''
    if (!/^[0-9a-f]{8}$/.test(hub)) throw fieldError('device_id', 'Not valid.')
    const taken = records.devices.find(device => device.device_id === hub)
    // One's own is answered, whatever that does to the family.
    if (taken && !owns(taken, account)) throw new Refusal(409, { error: 'device_claimed_by_other' })

    const last = Math.max(records.benchLists.get(hub) ?? 0, server.hubs.get(hub)?.list.version ?? 0)
    const version = wipe === true ? Math.max(last, Number(min_version) || 0) : last + 1
    records.benchLists.set(hub, version)
    const keys = records.keys.filter(key => wipe !== true && key.account === account.id)
    const list: KeyList = {
      version,
      keys: new Map(keys.map(({ key_hash }) => [key_hash, EVERY_SCOPE])),
      hoursRequired: 0,
    }
    const blob = (format: 1 | 2 | 3) => toBase64(writeKeyList(list, format))
    return c.json({ version, blob: blob(1), blob_v2: blob(2), blob_v3: blob(3) })
  })
}

/** Lists of a house must be newer than what a tester has left on the hub. */
export const versionsOfTests = ({ records }: Server, hub: string) =>
  2 * Math.ceil((records.benchLists.get(hub) ?? 0) / 2)
