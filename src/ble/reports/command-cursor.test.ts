import { beforeEach, expect, test, vi } from 'vitest'
import { forgetCmdCursor, noteUnloggedCommand, reportCmdCursor, resetCmdCursor } from './command-cursor'

const HUB = '40D3E521'
const MINUTE = 60_000

let now = 0
let isBusy = false
let hasQueued = false
/** What the server answers, or why it doesn't. */
let answer: () => Promise<{ keypad?: unknown }>
const posted: { cmd: number; unlogged: number }[] = []

const services = {
  busy: () => isBusy,
  settle: async () => {},
  hasQueued: async () => hasQueued,
  post: async (_device: number, _boot: number, cmd: number, _age: number, unlogged: number) => {
    posted.push({ cmd, unlogged })
    return answer()
  },
  now: () => now,
}
/** The hub states its count; the answer tells whether the server heard of it. */
async function hubSays(cmd: number) {
  const before = posted.length
  await reportCmdCursor(HUB, 4, `|b1|j${cmd}`, services)
  return posted.length > before
}
const refusal = (status?: number) => () => Promise.reject({ response: status && { status } })

beforeEach(() => {
  resetCmdCursor()
  now = 1_000_000
  isBusy = hasQueued = false
  answer = async () => ({ keypad: true })
  posted.length = 0
})

test('a count is told once, and not while this phone may have more to tell', async () => {
  expect([await hubSays(7), await hubSays(7)]).toEqual([true, false])
  isBusy = true
  expect(await hubSays(8)).toBe(false)
  isBusy = false
  hasQueued = true
  expect(await hubSays(8)).toBe(false)
  hasQueued = false
  expect(await hubSays(8)).toBe(true)
  forgetCmdCursor(HUB)
  expect(await hubSays(8)).toBe(true)
})

test.each([
  ['has no keypad', async () => ({ keypad: false }), 10],
  ['is refused', refusal(404), 10],
  ['gets no answer', refusal(), 1],
  ['meets a broken server', refusal(502), 1],
])('a hub that %s is asked again after a while', async (_, given, waits) => {
  answer = given
  await hubSays(7)
  answer = async () => ({ keypad: true })
  now += waits * MINUTE - 1
  expect(await hubSays(8)).toBe(false)
  now += 1
  expect(await hubSays(8)).toBe(true)
})

test('commands without a log entry are told with the count, and only once', async () => {
  noteUnloggedCommand(HUB, 11, 1)
  noteUnloggedCommand(HUB, 0, 2)
  noteUnloggedCommand(HUB, 8, 3) // Wi-Fi: the hub doesn't count it
  answer = async () => {
    noteUnloggedCommand(HUB.toLowerCase(), 1, now)
    return { keypad: true }
  }
  await hubSays(7)
  now += 1
  answer = async () => ({ keypad: true })
  await hubSays(8)
  expect(posted).toEqual([
    { cmd: 7, unlogged: 2 },
    { cmd: 8, unlogged: 1 },
  ])
})

test('a command that was sent during the check ends it', async () => {
  const settle = vi.fn(async () => noteUnloggedCommand(HUB, 0, now))
  await reportCmdCursor(HUB, 4, '|b1|j7', { ...services, settle })
  expect(posted).toEqual([])
})
