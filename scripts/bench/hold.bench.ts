/**
 * What a hold costs: presses of a tile's control against a hub with the link times of a real one. The links run on a clock of their
 * own, so that this takes seconds; what the app itself computes is measured on the true one.
 */
import { expect, test, vi } from 'vitest'
import { dropWarm, ensureKeyRegistered, prewarm, rememberDeviceId } from '@/ble/ble-index'
import { signInApp } from '@/core/session/test-sign-in'
import { holdActions } from '@/features/home/hold/hold-actions'
import { secureKeys } from '@/platform'
import { useStore } from '@/store/device-store'
import { createHome } from '../../simulator/home'
import { phone } from '../../simulator/phone/device'
import { LINK_TIMES } from '../../simulator/radio'
import { createSigner } from '../../simulator/signer'

const WARM = 'link open before the touch'
const KEYPAD = 'link opened by the touch, with news of a keypad'
const PRESSES = { [WARM]: 200, 'link opened by the touch': 200, [KEYPAD]: 50 }
const ONLINE_PRESSES = 50
const HOLD_MS = 500
/** What a phone's key store takes for a signature. */
const SIGN_MS = 40
/** Longer than two openings of a door must lie apart. */
const PAUSE_MS = 25_000

const { connect, discover, request } = LINK_TIMES.realistic
/** Link and nonce, then the signature while the info text is read; then the write and the verdict. */
const floorOf = (linkMs: number) =>
  Math.max(HOLD_MS, linkMs + request + Math.max(SIGN_MS, request)) + 2 * request

/** The one clock that goes on as it is. */
const trueNow = () => Number(process.hrtime.bigint()) / 1e6
const wait = (ms: number) => vi.advanceTimersByTimeAsync(ms)

test('hold', { timeout: 120_000 }, async () => {
  vi.useFakeTimers({
    toFake: ['setTimeout', 'clearTimeout', 'setInterval', 'clearInterval', 'Date', 'performance'],
  })
  const { world, server } = createHome()
  phone.join(world)
  await signInApp(server, '989121110001')
  await ensureKeyRegistered()
  // A hub that the server doesn't see: the phone opens it by itself.
  const hub = world.hubs.get('40d3e521')!
  hub.network.state = 0
  server.records.devices.find(({ id }) => id === 4)!.wifi_ssid = null
  await useStore.getState().fetchAll()
  const module = useStore.getState().modules.find(({ id }) => id === '4')!
  const hold = holdActions(module.endpoints[0]!, module)
  rememberDeviceId(hub.id, hub.address)
  world.radio.times = LINK_TIMES.realistic
  const signAtOnce = secureKeys!.sign
  vi.spyOn(secureKeys!, 'sign').mockImplementation(async (...call) => {
    await new Promise(resolve => setTimeout(resolve, SIGN_MS))
    return signAtOnce(...call)
  })

  let handedOver = 0
  const write = phone.port!.write
  phone.port!.write = (...value) => {
    handedOver ||= trueNow()
    return write(...value)
  }

  async function press() {
    const touch = Date.now()
    hold.onHoldStart()
    await wait(HOLD_MS)

    phone.faults.taken.length = 0
    handedOver = 0
    const released = trueNow()
    hold.onOpen()
    const steps = phone.faults.taken
    const toldAt = () => useStore.getState().actuatedAt['4:41']?.at ?? 0
    while (toldAt() < touch) await wait(1)
    return {
      steps: steps.filter(step => !step.endsWith('0009') && step !== 'rssi').join(', '),
      toWriteMs: handedOver - released,
      toVerdictMs: toldAt() - touch,
    }
  }

  /** Much has happened at the hub's keypad, and its codes are old: the phone brings that along. */
  async function addKeypadNews() {
    hub.firmware = 38
    server.records.devices.find(({ id }) => id === 4)!.ble_fw_version = 38
    server.records.keypadReleases.set(4, (server.records.keypadReleases.get(4) ?? 0) + 1)
    for (let i = 0; i < 200; i++) hub.keypads.open(keypad, 0)
    hub.pulses.length = 0
    await useStore.getState().reloadAfterChange()
  }
  const keypad = createSigner(phone).publicKeyRaw
  hub.allow(keypad)

  for (const [way, presses] of Object.entries(PRESSES)) {
    const isWarm = way === WARM
    const results: Awaited<ReturnType<typeof press>>[] = []
    for (let i = 0; i < presses; i++) {
      await wait(PAUSE_MS)
      if (way === KEYPAD) await addKeypadNews()
      if (isWarm) void prewarm(hub.id)
      else dropWarm()
      // The polls of an open link stand at another point each time.
      await wait(2000 + i * 7)
      results.push(await press())
      expect(hub.pulses.splice(0)).toHaveLength(1)
    }
    report(way, results)
  }

  // Now the server sees the hub: the request has to leave before anything else is done.
  hub.network.state = 3
  await wait(PAUSE_MS)
  await useStore.getState().fetchAll()
  let askedAt = 0
  const fetch = server.fetch.bind(server)
  vi.spyOn(server, 'fetch').mockImplementation(request => {
    if (request.url.includes('/nonce/')) askedAt = trueNow()
    return fetch(request)
  })
  const toRequestMs: number[] = []
  for (let i = 0; i < ONLINE_PRESSES; i++) {
    await wait(PAUSE_MS)
    await useStore.getState().refreshHeartbeats()
    hold.onHoldStart()
    await wait(HOLD_MS)
    const released = trueNow()
    hold.onOpen()
    await wait(PAUSE_MS)
    toRequestMs.push(askedAt - released)
  }
  expect(hub.pulses).toHaveLength(ONLINE_PRESSES)
  console.log(`\n${ONLINE_PRESSES} presses, the hub is online`)
  console.log('                                     median    99%    max')
  console.log(`  hold's end to request, ms (app)   ${spread(toRequestMs, 2)}`)
})

const at = (values: number[], part: number) =>
  values.toSorted((a, b) => a - b)[Math.ceil(part * values.length) - 1]!
const spread = (values: number[], digits = 0) =>
  [0.5, 0.99, 1].map(part => at(values, part).toFixed(digits).padStart(7)).join('')

function report(way: string, presses: { steps: string; toWriteMs: number; toVerdictMs: number }[]) {
  const isWarm = way === WARM
  const roads = Map.groupBy(presses, ({ steps }) => steps)

  console.log(`\n${presses.length} presses, ${way}`)
  for (const [steps, { length }] of roads) console.log(`  after the hold (${length}×): ${steps}`)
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
