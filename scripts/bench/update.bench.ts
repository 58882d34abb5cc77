/**
 * How fast a hub gets new firmware: an image of 1 MB over a link with the times of a real one, once while the app has
 * nothing else to do, and once while it is so busy with its screens that it hears of each write late.
 */
import { expect, test, vi } from 'vitest'
import { runOta } from '@/ble/firmware/lock-ota'
import { phone } from '../../simulator/phone/device'
import { LINK_TIMES } from '../../simulator/radio'
import { newRelease, writeManifest } from '../../simulator/releases'
import { createWorld } from '../../simulator/world'

const SIZE = 1_000_000
const LARGEST_WRITE = 512
/** The hub acknowledges every so many writes. */
const ACKNOWLEDGED = 16
const LATE_MS = 20

const wait = (ms: number) => new Promise<void>(resolve => setTimeout(resolve, ms))

test('update', { timeout: 60_000 }, async () => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'setInterval', 'clearInterval', 'Date'] })
  const release = newRelease(38, SIZE)
  const image = {
    ...release,
    bytes: release.image,
    encoding: 'raw',
    manifest: writeManifest(release),
  } as const
  const { bulk, request } = LINK_TIMES.realistic
  const roundMs = (ACKNOWLEDGED - 1) * bulk + request
  const perSecond = (bytes: number, ms: number) => `${((bytes / ms) * 1000).toFixed(0).padStart(7)} bytes/s`

  console.log(`\n1 MB of firmware\n  the link carries   ${perSecond(ACKNOWLEDGED * LARGEST_WRITE, roundMs)}`)
  for (const lateMs of [0, LATE_MS]) {
    const world = createWorld()
    phone.join(world)
    world.radio.times = LINK_TIMES.realistic
    const hub = world.addHub({ firmware: 21 })
    const { write } = phone.port!
    phone.port!.write = async (...value) => {
      await write(...value)
      if (lateMs) await wait(lateMs)
    }

    const times = { begun: 0, sent: 0 }
    const update = runOta(hub.id, image, {
      onProgress: ({ phase, sent }) => {
        if (phase === 'sending' && sent === 0) times.begun = Date.now()
        if (phase === 'sending' && sent === SIZE) times.sent = Date.now()
      },
    })
    let version: number | undefined
    void update.then(running => (version = running))
    while (version === undefined) await vi.advanceTimersByTimeAsync(50)
    expect(hub.firmware).toBe(38)
    console.log(
      `  ${lateMs ? 'a busy app sends  ' : 'the app sends     '} ${perSecond(SIZE, times.sent - times.begun)}`,
    )
  }
})
