import { base64ToBytes } from '@/lib/bytes'
import { repeat } from '@/lib/repeat'
import type { Unsubscribe } from '@/platform'
import { parseDoorValue } from '@/protocol/door-value'
import { DOOR_UUID, SVC_UUID } from '@/protocol/gatt'
import { readBytes } from '../connect/gatt-steps'
import { tellDoor } from './hub-listeners'
import { isWarm, rearmWarm, type WarmLink } from './warm-link'

const READ_MS = 2500
/** Older firmware has no door characteristic; after so many misses nobody asks any more. */
const MAX_MISSES = 3

/** Passes on what the hub's door does while the link is warm, and keeps the link warm by that. */
export function attachDoorFeed(link: WarmLink): void {
  if (!isWarm(link) || link.doorSub) return
  const { hubId, device } = link
  let misses = 0

  function tell(value: Uint8Array) {
    misses = 0
    tellDoor(hubId, parseDoorValue(value), true)
  }

  async function read() {
    if (!isWarm(link) || link.busy) return
    try {
      const value = await readBytes(device, DOOR_UUID)
      if (!isWarm(link)) return
      tell(value)
      rearmWarm(link)
    } catch (error) {
      const isMissing = /not found|unknown characteristic|unknown service/i.test(String(error))
      if (isMissing && ++misses >= MAX_MISSES) stop()
    }
  }

  /** A hold that waits for the link comes first: until the link is free, nothing of this goes over it. */
  async function start() {
    do {
      await link.busy?.ended
      await new Promise(resolve => setTimeout(resolve))
    } while (link.busy)
    if (!isWarm(link)) return
    stopNotices = device.monitor(SVC_UUID, DOOR_UUID, (_, value) => {
      if (value && isWarm(link)) tell(base64ToBytes(value))
    })
    await read()
  }

  let stopNotices: Unsubscribe | undefined
  const stopReads = repeat(read, READ_MS)
  const stop = () => {
    stopReads()
    stopNotices?.()
  }
  link.doorSub = stop
  void start()
}
