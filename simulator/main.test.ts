/*
 * Starts the simulator as a real child process and drives two of its worlds over HTTP, which shows
 * that Node runs the TypeScript files as they are and that a code sent in one world stays unknown
 * in the other.
 */
import { type ChildProcess, spawn } from 'node:child_process'
import { once } from 'node:events'
import { afterEach, expect, test } from 'vitest'
import { handsIn } from './hands.ts'

let worlds: ChildProcess
afterEach(() => void worlds.kill())

test('the worlds start without a build step, each with records of its own', async () => {
  worlds = spawn(process.execPath, ['simulator/main.ts', '--port', '0'], {
    stdio: ['ignore', 'pipe', 'inherit'],
  })
  // Port 0 takes a free port, so the address is read from the first output.
  const [line] = await once(worlds.stdout!, 'data')
  const [origin] = String(line).match(/http:\/\/localhost:\d+/)!
  const phone = '989121234567'
  const requestCode = () =>
    fetch(`${origin}/w/one/api/v2/auth/otp/request/`, { method: 'POST', body: JSON.stringify({ phone }) })
  const [one, two] = [handsIn(`${origin}/w/one`), handsIn(`${origin}/w/two`)]

  await one.disturb('*', 'lose')
  await expect(requestCode()).rejects.toThrow()
  expect((await requestCode()).status).toBe(200)
  expect(await one.codeFor(phone)).toMatch(/^\d{5}$/)
  expect(await two.codeFor(phone)).toBe('')
})
