/*
 * Drives the app's single warm link against simulated hubs and a simulated phone, from the first
 * touch or warm-up to the release of the link. Each test loads the app's modules afresh through
 * startApp, since the open link, the running warm-up and the last touch are kept in module
 * variables. Clock time is moved by hand, so a promise that needs time is started first, then time
 * is advanced, and the promise is awaited last. Faults such as a late adapter state hold a step
 * open, so that a drop, a touch or another hub can come in between.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { phone } from '../../../simulator/phone/device'
import { LINK_TIMES } from '../../../simulator/radio'
import { newWorld, seconds, type World } from '../../../simulator/test-world'

/**
 * The two commands have the same length and differ in their first byte alone, so a signature for
 * one is told from the other only by comparing contents.
 */
const OPEN = Uint8Array.of(0, 0x01, 0xf4, 0x80, 0, 0)
const CLOSE = Uint8Array.of(10, 0x01, 0xf4, 0x80, 0, 0)
const KEY = new Uint8Array(65).fill(4)

let world: World

/**
 * The imports have to come after the reset and be dynamic: a static import would carry the link of
 * one test into the next. Loaded together, the modules share one registry and thus one link.
 */
async function startApp() {
  vi.resetModules()
  return {
    ...(await import('../ble-link')),
    ...(await import('./warm-link')),
    ...(await import('./warm-up')),
    ...(await import('./presign')),
    ...(await import('../connect/connections')),
    ...(await import('../connect/conservative-phone')),
  }
}

/** Signs nothing, but counts. */
const signer = () => vi.fn(async (message: Uint8Array) => ({ publicKeyRaw: KEY, sig: message }))

/**
 * Runs what is due now and lets waiting promises go on, without using up any of the link's 12
 * seconds.
 */
const settled = () => vi.advanceTimersByTimeAsync(0)

beforeEach(() => {
  world = newWorld()
})

test('a touch opens the link and signs the command, which can be taken once', async () => {
  const app = await startApp()
  const hub = world.addHub()
  // A touch warms up with directOnly, so without a remembered address it would not get a link.
  app.rememberDeviceId(hub.id, hub.address)
  const presign = signer()
  app.warmForTap(hub.id, presign, undefined, OPEN)
  await app.awaitWarmUp(hub.id)
  expect(presign).toHaveBeenCalledOnce()

  // The id in capitals still counts as the same hub. The link is open by now, so this touch goes
  // straight to startPresign, which keeps the signature for the same command.
  app.warmForTap(hub.id.toUpperCase(), presign, undefined, OPEN)
  await app.presignInFlight(hub.id)
  expect(presign).toHaveBeenCalledOnce()

  const presigned = app.takePresigned(hub.id, KEY, OPEN)
  // The signer returns the message itself as the signature, so its tail shows that the command was
  // signed as the last part.
  expect(presigned?.sig.subarray(-OPEN.length)).toEqual(OPEN)
  expect(app.takePresigned(hub.id, KEY, OPEN)).toBeUndefined()
})

test.each([
  ['another command', KEY, CLOSE],
  ['no command', KEY, undefined],
  ['another key', new Uint8Array(65), OPEN],
])('a signed command does not serve %s, and is gone then', async (_, key, cmd) => {
  const app = await startApp()
  const hub = world.addHub()
  await app.prewarm(hub.id, { presign: signer(), cmd: OPEN })
  expect(app.takePresigned(hub.id, key, cmd)).toBeUndefined()
  // Even the right key and command get nothing now: the mismatch before has used the signature up.
  expect(app.takePresigned(hub.id, KEY, OPEN)).toBeUndefined()
})

test('a touch for another command signs anew; a new key makes every signature worthless', async () => {
  const app = await startApp()
  const hub = world.addHub()
  await app.prewarm(hub.id, { presign: signer(), cmd: OPEN })
  app.warmForTap(hub.id, signer(), undefined, CLOSE)
  await app.presignInFlight(hub.id)
  expect(app.anyWarmLink()?.presigned?.cmd).toEqual(CLOSE)

  let sign = (_: { publicKeyRaw: Uint8Array; sig: Uint8Array }) => {}
  app.warmForTap(
    hub.id,
    () =>
      new Promise(resolve => {
        sign = resolve
      }),
    undefined,
    OPEN,
  )
  // The signer must have been called by now, or sign would still be the empty function and the
  // signature would never arrive.
  await settled()
  // Falls between the start of the signing and its result, so a signature that comes in late must
  // be discarded too.
  app.invalidateWarmSignatures()
  sign({ publicKeyRaw: KEY, sig: KEY })
  await app.presignInFlight(hub.id)
  expect(app.anyWarmLink()?.presigned).toBeUndefined()
})

test('a hub never takes the link from another', async () => {
  const app = await startApp()
  const [a, b] = [world.addHub({ id: 'aaaaaaaa' }), world.addHub({ id: 'bbbbbbbb' })]
  const released = vi.fn()
  // Not awaited, so the other hub asks while this warm-up is still running. It is refused, and its
  // onReleased is called at once.
  const warming = app.prewarm(a.id, { onReleased: released })
  const refused = vi.fn()
  expect(await app.prewarm(b.id, { onReleased: refused })).toBe(false)
  expect(refused).toHaveBeenCalledOnce()
  expect(await warming).toBe(true)

  // The link is open now, a different path: ensureWarm answers true because there is a link, but
  // warmLinkTo finds none to this hub, so prewarm answers false.
  expect(await app.prewarm(b.id)).toBe(false)
  const releasedToo = vi.fn()
  expect(await app.prewarm(a.id, { onReleased: releasedToo })).toBe(true)
  expect(released).not.toHaveBeenCalled()
  app.dropWarm()
  expect(released).toHaveBeenCalledOnce()
  expect(releasedToo).toHaveBeenCalledOnce()
})

test('a caller that insists gets the link, whoever has it, and also right after it was dropped', async () => {
  const app = await startApp()
  const [a, b] = [world.addHub({ id: 'aaaaaaaa' }), world.addHub({ id: 'bbbbbbbb' })]
  world.radio.times = LINK_TIMES.realistic
  // Time has to pass before the answer is awaited, as the connection needs the clock to move.
  const open = async (hubId: string) => {
    const isOpen = app.prewarm(hubId, { insists: true })
    await seconds(5)
    return isOpen
  }
  expect(await open(a.id)).toBe(true)
  const loan = await app.borrowWarm(a.id)
  // The link is still lent when the other hub insists. dropOthers waits for the loan to end, here
  // after 500 ms, before the new connection begins.
  setTimeout(() => app.returnWarm(loan!, true), 500)
  expect(await open(b.id)).toBe(true)

  phone.fault('disconnect', 'late before', { ms: 700 })
  app.dropWarm()
  expect(await open(b.id)).toBe(true)

  app.dropWarm()
  app.forgetDevice(b.id)
  // The warm-up is dropped after 100 ms, while the adapter state takes 300 ms, so it still runs
  // when its hub is asked for again. It is called back, and if it ends without a link, ensureWarm
  // begins another.
  phone.fault('adapter state', 'late before', { ms: 300 })
  void app.prewarm(b.id)
  await seconds(0.1)
  app.dropWarm()
  expect(await open(b.id)).toBe(true)
})

test('a caller that insists leaves the link to a finger, also while the phone still gives up on a third hub', async () => {
  const app = await startApp()
  const [gone, held, wanted] = ['aaaaaaaa', 'bbbbbbbb', 'cccccccc'].map(id => world.addHub({ id }))
  phone.fault('adapter state', 'late before', { ms: 3000 })
  void app.prewarm(gone!.id)
  await settled()
  app.dropWarm()
  // Possible beside the first hub's warm-up, because one that was dropped no longer counts as
  // live.
  app.adoptWarm(held!.id, await app.openLock(held!.id))
  // No time passes after this touch, so its 2 seconds are not over and dropOthers leaves the link
  // alone.
  app.warmForTap(held!.id)
  await app.prewarm(wanted!.id, { insists: true })
  expect(app.hasWarmLink(held!.id)).toBe(true)
})

test('the link lives 12 seconds after its last use', async () => {
  const app = await startApp()
  // Firmware without a door value, which would keep the link in use.
  const hub = world.addHub({ firmware: 12 })
  await app.prewarm(hub.id)
  // The use at 11 s moves the end from 12 s to 23 s: the link is there at 22 s and gone at 23 s.
  await seconds(11)
  app.keepWarm(hub.id.toUpperCase())
  await seconds(11)
  expect(app.warmLinkTo(hub.id)).toBeDefined()
  await seconds(1)
  expect(app.warmLinkTo(hub.id)).toBeUndefined()
})

test('a warm-up that nobody wants any more leaves no link, unless its hub is asked for again', async () => {
  const app = await startApp()
  const hub = world.addHub()
  world.radio.times = LINK_TIMES.realistic
  for (const isAskedAgain of [false, true]) {
    // Whether the link is still to come or already open, but busy with its first reads.
    for (const moment of [0.4, 0.82]) {
      app.rememberDeviceId(hub.id, hub.address)
      const warming = app.prewarm(hub.id)
      await seconds(moment)
      // At 0.82 s the link is lent to its first reads, so it is only marked as dropped and would
      // end when they return it. A touch in between clears that mark through keepWarm.
      app.dropWarm()
      if (isAskedAgain) app.warmForTap(hub.id)
      await seconds(2)
      await warming
      expect(app.anyWarmLink() !== undefined).toBe(isAskedAgain)
      app.dropWarm()
      await seconds(1)
    }
  }
})

test('a touch does not wait for the warm-up of another hub that nobody wants any more', async () => {
  const app = await startApp()
  const [left, touched] = [world.addHub({ id: 'aaaaaaaa' }), world.addHub({ id: 'bbbbbbbb' })]
  for (const hub of [left, touched]) app.rememberDeviceId(hub.id, hub.address)
  world.radio.times = LINK_TIMES.realistic
  const warming = app.prewarm(left.id)
  await seconds(0.1)
  // From here the warm-up is not live any more, so the touch connects without waiting for its end.
  app.dropWarm()
  app.warmForTap(touched.id)
  await seconds(1)
  expect(await warming).toBe(false)
  expect(app.warmLinkTo(touched.id)).toBeDefined()
})

test('a touch gets its link as soon as the other hub’s has carried what was on its way', async () => {
  const app = await startApp()
  const [other, hub] = [world.addHub({ id: 'aaaaaaaa' }), world.addHub({ id: 'bbbbbbbb' })]
  app.rememberDeviceId(hub.id, hub.address)
  await app.prewarm(other.id)
  const loan = await app.borrowWarm(other.id)
  app.warmForTap(hub.id)
  await settled()
  expect(app.hasWarmLink(other.id)).toBe(true)
  // Although the loan is returned with keep, rearmWarm ends the link, since the touch has marked
  // it as dropped. Only then does the touched hub's warm-up begin.
  app.returnWarm(loan!, true)
  await settled()
  expect(app.hasWarmLink(hub.id)).toBe(true)
})

test('a touch takes the link from another hub, also while the phone still gives up on the touched one', async () => {
  const app = await startApp()
  const [hub, other] = [world.addHub({ id: 'aaaaaaaa' }), world.addHub({ id: 'bbbbbbbb' })]
  app.rememberDeviceId(hub.id, hub.address)
  phone.fault('adapter state', 'late before', { ms: 3000 })
  void app.prewarm(hub.id)
  await settled()
  app.dropWarm()
  app.adoptWarm(other.id, await app.openLock(other.id))
  // The touched hub's own warm-up is still running out. The touch calls it back, dropOthers drops
  // it again together with the other link, and prewarm calls it back once more.
  app.warmForTap(hub.id)
  await seconds(4)
  expect(app.hasWarmLink(hub.id)).toBe(true)
})

test('nobody goes on looking for a hub that nobody wants', async () => {
  const app = await startApp()
  const [gone, near] = [world.addHub({ id: 'aaaaaaaa' }), world.addHub({ id: 'bbbbbbbb' })]
  // The hub is not heard, so the search for it lasts until somebody ends it.
  gone.rssi = null
  const hold = new AbortController()
  const searches: [() => unknown, () => void][] = [
    [() => app.prewarm(gone.id), app.dropWarm],
    [
      () => app.bleUnlock(gone.id, { publicKeyRaw: KEY, sign: async () => KEY, signal: hold.signal }),
      () => hold.abort(),
    ],
  ]
  for (const [begin, end] of searches) {
    void Promise.resolve(begin()).catch(() => {})
    await seconds(1)
    const seen = vi.fn()
    app.startProximityScan([near.name], seen)
    await seconds(1)
    // The search has the radio, so the proximity scan hears nothing. That it hears the near hub
    // later proves that the search has stopped.
    expect(seen).not.toHaveBeenCalled()
    end()
    await seconds(1)
    expect(seen).toHaveBeenCalled()
  }
})

test('the link ends when the app leaves the foreground, a lent one with its loan', async () => {
  const app = await startApp()
  const hub = world.addHub()
  for (const isLent of [false, true]) {
    await app.prewarm(hub.id)
    const loan = isLent ? await app.borrowWarm(hub.id) : undefined
    phone.set({ appState: 'background' })
    expect(app.anyWarmLink() !== undefined).toBe(isLent)
    phone.set({ appState: 'active' })
    // The app is in the foreground again, so it is the mark set by endWarm that ends the link
    // here, not the app state.
    if (loan) app.returnWarm(loan, true)
    expect(app.anyWarmLink()).toBeUndefined()
    await settled()
  }
})

test('no link stays open in the background, where no timer would end it', async () => {
  const app = await startApp()
  // A legacy hub takes one connection: a forgotten one would keep everybody out.
  const hub = world.addHub({ firmware: 0 })
  const warming = app.prewarm(hub.id)
  phone.set({ appState: 'background' })
  app.dropWarm()
  expect(await warming).toBe(false)
  // The app went to the background before this link existed, so no change of state will end it.
  // rearmWarm looks at the current state and releases it at once.
  app.adoptWarm(hub.id, await app.openLock(hub.id))
  await settled()
  expect((await app.openLock(hub.id)).id).toBe(hub.address)
})

test('nothing ends or disturbs a link that is lent', async () => {
  const app = await startApp()
  const hub = world.addHub()
  // Without a receiver rearmWarm would not start the signal strength poll, and the last
  // expectation could not be met.
  app.setLinkRssiSink(vi.fn())
  await app.prewarm(hub.id)
  const loan = await app.borrowWarm(hub.id)
  const next = app.borrowWarm(hub.id)
  const read = vi.spyOn(loan!.device, 'read')
  const rssi = vi.spyOn(loan!.device, 'readRssi')
  app.keepWarm(hub.id)
  await app.prewarm(hub.id)
  // Stays below the 10 seconds after which the waiting borrower would give up.
  await seconds(9)
  app.keepWarm(hub.id)
  expect([read.mock.calls, rssi.mock.calls]).toEqual([[], []])

  app.returnWarm(loan!, true)
  expect(await next).toBeDefined()
  // Longer than the 12 seconds of an idle link: lending clears that timer, and it starts again
  // only with the return.
  await seconds(20)
  expect(app.warmLinkTo(hub.id)).toBeDefined()
  app.returnWarm((await next)!, true)
  await seconds(3)
  expect(read).toHaveBeenCalled()
  expect(rssi).toHaveBeenCalled()
})

test('a borrower waits 10 seconds for the one before, and gets nothing when the link ends', async () => {
  const app = await startApp()
  const hub = world.addHub()
  await app.prewarm(hub.id)
  const loan = await app.borrowWarm(hub.id)
  // The expectation is attached before time moves, so that the rejection finds a handler when it
  // comes.
  const impatient = expect(app.borrowWarm(hub.id)).rejects.toThrow('warm connection timed out')
  await seconds(10)
  await impatient
  const unlucky = app.borrowWarm(hub.id)
  // Returned without keep, the link is released. The waiting borrower wakes, sees that it is no
  // longer the warm one and gets undefined instead of an error.
  app.returnWarm(loan!, false)
  expect(await unlucky).toBeUndefined()
})

test('while the link is warm the app hears of the door, and of its end', async () => {
  const app = await startApp()
  const hub = world.addHub()
  const door = vi.fn()
  const firmware = vi.fn()
  // Set before the warm-up, because the firmware is already told during the first reads.
  app.setDoorListener(door)
  app.setFwListener(firmware)
  await app.prewarm(hub.id)
  expect(firmware).toHaveBeenCalledWith(
    hub.id,
    38,
    0,
    3,
    expect.any(String),
    expect.stringMatching(/^(\d+\.){4}\d+$/),
    expect.any(Number),
    true,
  )

  await settled()
  hub.setDoor({ paired: true, open: true })
  await settled()
  expect(door).toHaveBeenLastCalledWith(hub.id, expect.objectContaining({ open: true }), true)
  // Five times the idle life: the door feed keeps the link in use.
  await seconds(60)
  expect(app.warmLinkTo(hub.id)).toBeDefined()

  hub.restart()
  expect(door).toHaveBeenLastCalledWith(hub.id, null, false)
  expect(app.warmLinkTo(hub.id)).toBeUndefined()
})

test('on a conservative phone a link ends after 18 seconds, but not under the hands of its user', async () => {
  const app = await startApp()
  // Has to come before the warm-up, which works out the hard expiry once, when the link is made.
  app.markConservativePhone()
  const hub = world.addHub()
  await app.prewarm(hub.id)
  await seconds(17)
  const loan = await app.borrowWarm(hub.id)
  await seconds(5)
  expect(app.warmLinkTo(hub.id)).toBeDefined()
  // The loan ran from 17 s to 22 s, past the expiry at 18 s. The remaining time of -4 s is raised
  // to 0, so the link ends with the next timer run.
  app.returnWarm(loan!, true)
  await seconds(0)
  expect(app.warmLinkTo(hub.id)).toBeUndefined()

  // An adopted link gets no hard expiry, not even on a conservative phone.
  expect(app.adoptWarm(hub.id, await app.openLock(hub.id))).toBe(true)
  await seconds(60)
  expect(app.warmLinkTo(hub.id)).toBeDefined()
})

test.each<[string, (app: Awaited<ReturnType<typeof startApp>>, id: string) => unknown]>([
  ['a touch', (app, id) => app.warmForTap(id)],
  ['a reading of the info text', (app, id) => app.readInfo(id)],
])('a scan pauses while %s connects, and goes on beside the link', async (_, connect) => {
  const app = await startApp()
  const hub = world.addHub()
  const other = world.addHub({ id: 'bbbbbbbb' })
  const seen = vi.fn()
  app.startProximityScan([hub.name, other.name], seen)
  await seconds(1)
  world.radio.times = LINK_TIMES.realistic

  seen.mockClear()
  connect(app, hub.id)
  // The connection is still coming up here. A second later the scan is heard again although the
  // link stays open, as it is suspended only for the warm-up.
  await seconds(0.7)
  expect(seen).not.toHaveBeenCalled()
  await seconds(1)
  expect(seen).toHaveBeenCalled()
  const info = app.readInfo(hub.id)
  await seconds(1)
  expect(await info).toContain('|f38')
})

test('a warm-up that fails leaves nothing behind', async () => {
  const app = await startApp()
  const hub = world.addHub()
  const released = vi.fn()
  // No address is remembered and directOnly forbids a scan, so the warm-up fails. It answers false
  // rather than throwing.
  expect(await app.prewarm(hub.id, { directOnly: true, onReleased: released })).toBe(false)
  expect(released).toHaveBeenCalledOnce()
  // Works only if the failed warm-up has been cleared away; without directOnly this one may search
  // for the hub.
  expect(await app.readInfo(hub.id)).toContain('|f38')
})
