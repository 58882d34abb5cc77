import { type KeypadTable, keypadsAPI } from '@/core/api/keypads'
import { serverNowMs } from '@/core/session/server-clock'
import { bytesToBase64, bytesToHex } from '@/lib/bytes'
import { stopwatch } from '@/lib/deadline'
import { errorBodyOf, httpStatusOf } from '@/lib/http-failure'
import { isRecord } from '@/lib/is-record'
import { savedRecord } from '@/lib/saved-record'
import { isStillAhead, MINUTE_MS } from '@/lib/time'
import { type ByHub, type HubKey, hubKeyOf } from '@/model/records/module'
import type { BleDevice } from '@/platform'
import { tellsTime } from '@/protocol/allowlist'
import { LOG_RECORD_LEN, LOG_UUID, SVC_UUID } from '@/protocol/gatt'
import {
  type LockKeypadStatus,
  parseInfoBootCount,
  parseInfoKeypad,
  parseInfoUptime,
} from '@/protocol/info-text'
import { isTableDue, logReadFrom, nextLogCursor, recordSeq } from '@/protocol/keypad-log'
import { readValue } from '../connect/gatt-steps'
import { withTimeout } from '../radio/with-timeout'
import { isUnlocking } from '../unlock/unlocking'
import { readAndTellInfo } from '../warm/hub-report'
import { withHub } from '../warm/with-hub'
import { forgetKeypadTables, keptKeypadTables } from './kept-tables'
import { writeKeypadTable } from './keypad-table'

/*
 * A hub without network gets its keypad table from the phones that come by, and they bring the server what happened at
 * its keypads. All of that goes over the warm link while nobody opens a door.
 */

export interface KeypadLockDeps {
  /** The server's id of the hub. */
  deviceId: number
  /** Of the server's keypad table. Null when there is none for the hub, undefined when the server didn't say. */
  tableVersion: number | null | undefined
  /** Resolves once the hub's key list is no longer on its way. */
  settle(): Promise<unknown>
}

const MAX_LOG_READS = 4
const TABLE_CHECK_MS = 5 * MINUTE_MS
const REFUSED_RECHECK_MS = 10 * MINUTE_MS
const RETRY_MS = MINUTE_MS

interface HubState {
  isRunning: boolean
  holdUntil: number
  /** The log records up to this one are with the server. */
  cursor?: number
  /** Of the table that was last fetched. */
  tableVersion?: number
  checkedAt: number
  tableHoldUntil: number
}

const hubs = new Map<HubKey, HubState>()

const savedCursors = savedRecord<ByHub<number>>('zemi-keypad-log-cursor', saved => {
  const isNumber = (entry: [string, unknown]): entry is [string, number] => Number.isSafeInteger(entry[1])
  return isRecord(saved) ? Object.fromEntries(Object.entries(saved).filter(isNumber)) : undefined
})

/** Forgets the codes, and how far each hub's keypads have been read, for a sign-out. Passes under way do nothing more. */
export function resetKeypadLock(): void {
  hubs.clear()
  forgetKeypadTables()
  savedCursors.clear().catch(() => {})
}

/**
 * Brings a hub and the server what they lack of each other, as far as the warm link and the moment allow. `info` is
 * what the hub has just said of itself. Never fails.
 */
export async function serviceKeypadLock(
  hubId: string,
  info: string | undefined,
  deps: KeypadLockDeps,
): Promise<void> {
  if (deps.tableVersion === null) return
  const key = hubKeyOf(hubId)
  const hub = hubs.get(key) ?? { isRunning: false, holdUntil: 0, checkedAt: 0, tableHoldUntil: 0 }
  hubs.set(key, hub)
  if (hub.isRunning || isStillAhead(hub.holdUntil, Date.now(), REFUSED_RECHECK_MS)) return
  // Before anything else: the info texts that the pass itself reads lead here again.
  hub.isRunning = true
  await new Pass(hubId, key, hub, deps).run(info).catch(error => {
    const isRefused = Math.floor((httpStatusOf(error) ?? 0) / 100) === 4
    hub.holdUntil = Date.now() + (isRefused ? REFUSED_RECHECK_MS : RETRY_MS)
  })
  hub.isRunning = false
}

class Pass {
  readonly #age = stopwatch()

  constructor(
    readonly hubId: string,
    readonly key: HubKey,
    readonly hub: HubState,
    readonly deps: KeypadLockDeps,
  ) {}

  /** False once the account has left. */
  get #isWanted() {
    return hubs.get(this.key) === this.hub
  }

  /** Borrows the link for one step, so that a hold never waits for more. Undefined when it isn't to be had. */
  async #step<T>(talk: (device: BleDevice) => Promise<T | undefined>): Promise<T | undefined> {
    const isFree = () => this.#isWanted && !isUnlocking(this.hubId)
    if (!isFree()) return undefined
    return withHub(this.hubId, async device => (isFree() ? talk(device) : undefined), { warmOnly: true })
  }

  async run(known: string | undefined) {
    const info = known ?? (await this.#step(device => readAndTellInfo(device, this.hubId)))
    const status = info === undefined ? undefined : parseInfoKeypad(info)
    if (!info || !status) return
    try {
      this.hub.cursor ??= (await savedCursors.read().catch(() => undefined))?.[this.key]
      const table = this.#isTableWanted(status) ? await this.#getTable(status) : undefined
      if (table && isTableDue(status, table.version) && !this.#holdsTable) await this.#bring(table)
      if (!status.logOff) await this.#passLogOn(status, info)
    } catch (error) {
      const body = errorBodyOf(error)
      if (httpStatusOf(error) === 409 && isRecord(body) && body.detail === 'no_keypad')
        this.#moveCursor(status.logHead)
      throw error
    }
  }

  get #holdsTable() {
    return isStillAhead(this.hub.tableHoldUntil, Date.now(), REFUSED_RECHECK_MS)
  }

  #isTableWanted(status: LockKeypadStatus): boolean {
    const { cursor, tableVersion: fetched, checkedAt } = this.hub
    const { tableVersion } = this.deps
    if (typeof tableVersion === 'number')
      return cursor === undefined || (isTableDue(status, tableVersion) && !this.#holdsTable)
    const isOld = Math.abs(Date.now() - checkedAt) >= TABLE_CHECK_MS
    return isOld || fetched === undefined || isTableDue(status, fetched)
  }

  /** The phone may have it already: here it may have no network. */
  async #getTable({ clockSet }: LockKeypadStatus) {
    const { deviceId, tableVersion } = this.deps
    const { [deviceId]: kept } = await keptKeypadTables()
    if (!this.#isWanted) return undefined
    const isNewest = kept && kept.version >= (tableVersion ?? Infinity)
    // A hub that has lost the time takes it from the table.
    const table =
      isNewest && (clockSet || tellsTime(kept.at, serverNowMs())) ? kept : await keypadsAPI.table(deviceId)
    Object.assign(this.hub, { tableVersion: table.version, checkedAt: Date.now() })
    if (this.hub.cursor === undefined) this.#moveCursor(table.log_cursor ?? 0)
    return table
  }

  async #bring(table: KeypadTable) {
    await this.deps.settle()
    const status = await this.#step(async device => ({
      after: await writeKeypadTable(device, this.hubId, table),
    }))
    if (status && (status.after?.tableVersion ?? 0) < table.version)
      this.hub.tableHoldUntil = Date.now() + REFUSED_RECHECK_MS
  }

  async #passLogOn({ logHead }: LockKeypadStatus, info: string) {
    const from = logReadFrom(logHead, this.hub.cursor ?? 0)
    if (from === undefined) return
    await this.deps.settle()
    const { records, isComplete } = await this.#readLog(from)
    const last = records.at(-1)
    if (records.length > 0) await this.#upload(records.map(bytesToHex), info)
    this.#moveCursor(nextLogCursor(logHead, last && recordSeq(last), isComplete))
  }

  /** Reads on for as long as the link is to be had: what is left waits for the next pass. */
  async #readLog(from: number) {
    const records: Uint8Array[] = []
    const start = Uint8Array.of(from >> 24, from >> 16, from >> 8, from)
    const link = await this.#step(async device => {
      await withTimeout(device.write(SVC_UUID, LOG_UUID, bytesToBase64(start), true), 'write log cursor')
      return device
    })
    for (let reads = 0; link && reads < MAX_LOG_READS; reads++) {
      // A new link doesn't know where to read on.
      const value = await this.#step(async device =>
        device === link ? readValue(device, SVC_UUID, LOG_UUID, 'read log') : undefined,
      )
      if (!value) break
      if (value.length < LOG_RECORD_LEN) return { records, isComplete: true }
      for (let at = 0; at + LOG_RECORD_LEN <= value.length; at += LOG_RECORD_LEN)
        records.push(value.subarray(at, at + LOG_RECORD_LEN))
    }
    return { records, isComplete: false }
  }

  /** What the server can't read is left out. */
  async #upload(records: string[], info: string): Promise<void> {
    if (!this.#isWanted || records.length === 0) return
    const body = {
      records,
      age_ms: Math.round(this.#age()),
      boot: parseInfoBootCount(info),
      uptime: parseInfoUptime(info) || undefined,
    }
    try {
      await keypadsAPI.postLog(this.deps.deviceId, body)
    } catch (error) {
      const refusal = errorBodyOf(error)
      const isDamaged =
        httpStatusOf(error) === 400 && isRecord(refusal) && refusal.detail === 'invalid_record'
      const others = records.filter((_, i) => !isDamaged || i !== refusal.index)
      if (others.length === records.length) throw error
      await this.#upload(others, info)
    }
  }

  #moveCursor(cursor: number | undefined) {
    if (cursor === undefined || cursor === this.hub.cursor || !this.#isWanted) return
    this.hub.cursor = cursor
    savedCursors.update(saved => ({ ...saved, [this.key]: cursor })).catch(() => {})
  }
}
