import { serverNowMs } from '@/core/session/server-clock'
import type { HubKey } from '@/model/records/module'
import { type Allowlist, hoursWriteDue, shouldCarryAllowlist } from '@/protocol/allowlist'
import type { LockHoursStatus } from '@/protocol/info-text'

/** What a hub last said of the tables that it holds, and when it spoke of its network. */
export interface HubTables {
  hours?: LockHoursStatus
  allowlistVersion?: number
  allowlistFormat?: number
  keypadTable?: number
  boot?: string
  /** When it last told of its network, in the server's time. */
  netAt?: number
}

const tables = new Map<HubKey, HubTables>()

export const hubTables = (hub: HubKey): HubTables => tables.get(hub) ?? {}

export const noteHubTables = (hub: HubKey, said: HubTables) =>
  void tables.set(hub, { ...hubTables(hub), ...said })

/** The hub has refused a command because it doesn't know the time. A fresh table of hours tells it. */
export const noteLostClock = (hub: HubKey) =>
  noteHubTables(hub, { hours: { version: hubTables(hub).hours?.version ?? 0, clockSet: false } })

/** The server knows a claimed hub anew, and has yet to hear what tables it holds. */
export const noteClaimed = (hub: HubKey) => void tables.delete(hub)

/** For a sign-out. The hours and the keypad table of a hub don't depend on who is signed in. */
export function forgetHubTables() {
  for (const [hub, { hours, keypadTable }] of tables) tables.set(hub, { hours, keypadTable })
}

/** Whether the hub may lack the list, or the hours that belong to it. */
export function mayLack(hub: HubKey, firmware: number, list: Allowlist): boolean {
  const { allowlistVersion, allowlistFormat = 0, hours } = hubTables(hub)
  const isScoped = list.blobV3 !== undefined
  return (
    shouldCarryAllowlist(list.version, isScoped, allowlistVersion, firmware, allowlistFormat) ||
    hoursWriteDue(firmware, list.hours, hours, serverNowMs())
  )
}
