/**
 * What a hold costs: 1,000 presses against a hub with the link times of a real one. The links run on a clock of their
 * own, so that this takes seconds; what the app itself computes is measured on the true one.
 */
import { expect, test, vi } from 'vitest'
import { bleUnlock, dropWarm, prewarm, rememberDeviceId, warmForTap } from '@/ble/ble-link'
import { phone } from '../../simulator/phone/device'
import { LINK_TIMES } from '../../simulator/radio'
import { createSigner } from '../../simulator/signer'
import { createWorld } from '../../simulator/world'

const PRESSES = 1000
const HOLD_MS = 500
/** What a phone's key store takes for a signature. */
const SIGN_MS = 40
const OPEN = Uint8Array.of(0, 0x01, 0xf4, 0x80, 0, 0)

const { connect, discover, request } = LINK_TIMES.realistic
/** Link and nonce, then the signature while the info text is read; then the write and the verdict. */
const floorOf = (linkMs: number) =>
  Math.max(HOLD_MS, linkMs + request + Math.max(SIGN_MS, request)) + 2 * request

const wait = (ms: number) => vi.advanceTimersByTimeAsync(ms)

test('hold', { timeout: 60_000 }, async () => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'setInterval', 'clearInterval', 'Date'] })
  const world = createWorld()
  phone.join(world)
  const { publicKeyRaw, sign: signAtOnce } = createSigner(phone)
  const hub = world.addHub({ keys: [publicKeyRaw] })
  rememberDeviceId(hub.id, hub.address)
  world.radio.times = LINK_TIMES.realistic

  async function sign(message: Uint8Array) {
    await new Promise(resolve => setTimeout(resolve, SIGN_MS))
    return signAtOnce(message)
  }
  const presign = async (message: Uint8Array) => ({ publicKeyRaw, sig: await sign(message) })
  let handedOver = 0
  const write = phone.port!.write
  phone.port!.write = (...value) => {
    handedOver = performance.now()
    return write(...value)
  }

  async function press() {
    const touch = Date.now()
    warmForTap(hub.id, presign, undefined, OPEN)
    await wait(HOLD_MS)

    phone.faults.taken.length = 0
    let verdictAt = 0
    const released = performance.now()
    const opened = bleUnlock(hub.id, { publicKeyRaw, sign, cmd: OPEN, keepLink: true }).finally(() => {
      verdictAt = Date.now()
    })
    const steps = phone.faults.taken
    while (!verdictAt) await wait(1)
    await opened
    return {
      steps: steps.filter(step => !step.endsWith('0009') && step !== 'rssi').join(', '),
      toWriteMs: handedOver - released,
      toVerdictMs: verdictAt - touch,
    }
  }

  for (const isWarm of [true, false]) {
    const presses: Awaited<ReturnType<typeof press>>[] = []
    for (let i = 0; i < PRESSES / 2; i++) {
      if (isWarm) void prewarm(hub.id)
      else dropWarm()
      // The polls of an open link stand at another point each time.
      await wait(2000 + i * 7)
      presses.push(await press())
    }
    report(isWarm, presses)
  }
  expect(hub.pulses).toHaveLength(PRESSES)
})

function report(isWarm: boolean, presses: { steps: string; toWriteMs: number; toVerdictMs: number }[]) {
  const at = (values: number[], part: number) =>
    values.toSorted((a, b) => a - b)[Math.ceil(part * values.length) - 1]!
  const spread = (values: number[], digits = 0) =>
    [0.5, 0.99, 1].map(part => at(values, part).toFixed(digits).padStart(7)).join('')
  const ways = Map.groupBy(presses, ({ steps }) => steps)

  console.log(
    `\n${presses.length} presses, ${isWarm ? 'link open before the touch' : 'link opened by the touch'}`,
  )
  for (const [steps, { length }] of ways) console.log(`  after the hold (${length}×): ${steps}`)
  console.log('                                     median    99%    max')
  if (isWarm) {
    console.log(
      `  hold's end to write, ms (app)     ${spread(
        presses.map(p => p.toWriteMs),
        2,
      )}`,
    )
  }
  console.log(`  touch to verdict, ms (links)      ${spread(presses.map(p => p.toVerdictMs))}`)
  console.log(
    `  the least that is possible        ${String(floorOf(isWarm ? 0 : connect + discover)).padStart(7)}`,
  )
}
