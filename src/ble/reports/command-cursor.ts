import type { postCmdCursor } from '@/core/api/telemetry'
import { currentSession } from '@/core/session/auth-store'
import { httpStatusOf } from '@/lib/http-failure'
import { isStillAhead, MINUTE_MS } from '@/lib/time'
import { type HubKey, hubKeyOf } from '@/model/records/module'
import { type CommandAction, traitsOf } from '@/protocol/commands'
import { parseInfoCmdCursor } from '@/protocol/info-text'

/*
 * A hub counts its commands and states the count. From that the server learns of openings that no phone has reported,
 * such as those at a keypad.
 */

export interface CmdCursorServices {
  /** Whether a command of this phone may still be running at the hub. */
  busy(hubId: string): boolean
  /** Brings the server all that this phone knows of. */
  settle(): Promise<unknown>
  hasQueued(deviceId: number): Promise<boolean>
  post: typeof postCmdCursor
  now(): number
}

interface HubState {
  /** The count that the server has. */
  posted?: string
  heldUntil: number
  isChecking: boolean
  /** Commands of this phone that no report will explain. */
  unlogged: number
  lastUnloggedAt: number
}

/** A hub without a keypad has little news. */
const NO_KEYPAD_RECHECK_MS = 10 * MINUTE_MS
const POST_RETRY_MS = MINUTE_MS

const hubs = new Map<HubKey, HubState>()

function stateOf(hubId: string): HubState {
  const key = hubKeyOf(hubId)
  const state = hubs.get(key) ?? { heldUntil: 0, isChecking: false, unlogged: 0, lastUnloggedAt: 0 }
  hubs.set(key, state)
  return state
}

export const bumpsCommandCounter = (opcode: CommandAction) => traitsOf(opcode).counts

/** A command went out, or may have, that doesn't stand in the unlock log. */
export function noteUnloggedCommand(hubId: string, opcode: CommandAction, at = Date.now()): void {
  if (!bumpsCommandCounter(opcode)) return
  const hub = stateOf(hubId)
  hub.unlogged++
  hub.lastUnloggedAt = at
}

/** Passes on the count in an info text, once the server knows all that this phone did to it. Never fails. */
export async function reportCmdCursor(
  hubId: string,
  deviceId: number,
  info: string,
  { busy, settle, hasQueued, post, now }: CmdCursorServices,
): Promise<void> {
  const cursor = parseInfoCmdCursor(info)
  if (!cursor) return
  const hub = stateOf(hubId)
  if (hub.isChecking) return
  const key = `${cursor.boot}.${cursor.cmd}`
  if (key === hub.posted) {
    if (!busy(hubId)) hub.unlogged = 0
    return
  }
  const start = now()
  if (isStillAhead(hub.heldUntil, start, NO_KEYPAD_RECHECK_MS) || busy(hubId)) return

  const session = currentSession()
  hub.isChecking = true
  try {
    await settle()
    if (busy(hubId) || (await hasQueued(deviceId))) return
    if (hub.lastUnloggedAt >= start || currentSession() !== session) return
    const { unlogged } = hub
    const answer = await post(deviceId, cursor.boot, cursor.cmd, Math.max(0, now() - start), unlogged, start)
    hub.posted = key
    hub.unlogged -= unlogged
    if (!answer?.keypad) hub.heldUntil = now() + NO_KEYPAD_RECHECK_MS
  } catch (error) {
    const isRefused = Math.floor((httpStatusOf(error) ?? 0) / 100) === 4
    hub.heldUntil = now() + (isRefused ? NO_KEYPAD_RECHECK_MS : POST_RETRY_MS)
  } finally {
    hub.isChecking = false
  }
}

/** The next info text of the hub is reported, whether or not its count has changed. */
export function forgetCmdCursor(hubId: string): void {
  Object.assign(stateOf(hubId), { posted: undefined, heldUntil: 0 })
}

export const resetCmdCursor = () => hubs.clear()
