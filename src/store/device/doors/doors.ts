import { devicesAPI } from '@/core/api/devices'
import { stopwatch } from '@/lib/deadline'
import { httpStatusOf } from '@/lib/http-failure'
import { safely } from '@/lib/safely'
import { singleFlight } from '@/lib/single-flight'
import type { ServerDoor } from '@/model/door-state/door-observation'
import { applyDoorLinks, applyHeartbeats, doorPollDue } from '@/model/door-state/door-poll'
import { clearHoldsOnClose } from '@/model/doors/auto-close-rules'
import type { DoorRowRecord } from '@/model/records/device-record'
import type { ByHub } from '@/model/records/module'
import { generation } from '../base/generation'
import { rememberModules } from '../base/remember-modules'
import type { DeviceStoreApi, Slice } from '../base/slice'
import { confirmPairingsFromServer, settlePairConfirmed } from './sensor-pairing'
import { serverDoorsFrom, serverDoorUpdate } from './server-doors'

export interface DoorsState {
  serverDoor: ByHub<ServerDoor>
}

export interface DoorsActions {
  /** Answers whether the server has told. Never rejects; a poll that fails is made up for by the next. */
  pollDoors(): Promise<boolean>
}

/** On a slow line polls follow each other instead of piling up: a hold needs the line, too. */
const POLL_TIMEOUT_MS = 5000
/** What comes later has been waiting while the phone slept: the door may have moved since. */
const ANSWER_LIFE_MS = 10_000

let askedAt: number | undefined
let throttledAt: number | undefined

/** When the server was last asked for the doors. */
export const lastDoorPollAt = () => askedAt

const poll = singleFlight(async (store: DeviceStoreApi) => {
  askedAt = Date.now()
  const age = stopwatch()
  const turn = generation.doors
  const answer = await devicesAPI.getDoors({ timeout: POLL_TIMEOUT_MS }).catch(error => {
    if (httpStatusOf(error) === 429) throttledAt = Date.now()
  })
  const rows = answer?.data.doors
  const isFresh = turn === generation.doors && age() < ANSWER_LIFE_MS
  if (!Array.isArray(rows) || !isFresh) return false
  generation.doors++
  safely(() => takeDoors(store, rows))
  return true
})

/** Where the doors stand as the server tells it. */
export const doors: Slice<DoorsState, DoorsActions> = {
  initial: { serverDoor: {} },
  actions: (_set, _get, store) => ({
    async pollDoors() {
      return doorPollDue(Date.now(), askedAt, throttledAt) && poll(store)
    },
  }),
  forget() {
    generation.doors++
    poll.forget()
    askedAt = undefined
    throttledAt = undefined
  },
}

/** Without news nothing is written, and nobody wakes. */
function takeDoors(store: DeviceStoreApi, rows: DoorRowRecord[]) {
  const state = store.getState()
  const now = Date.now()
  const linked = applyDoorLinks(state.modules, rows)
  const told = serverDoorsFrom(rows, linked, state.serverDoor, now)
  const doors = serverDoorUpdate(state, told, linked, now)
  const modules = clearHoldsOnClose(applyHeartbeats(linked, told), doors.serverDoor)

  const isNews =
    modules !== state.modules ||
    doors.serverDoor !== state.serverDoor ||
    doors.sensorReleased !== state.sensorReleased
  if (isNews) store.setState({ modules, ...doors })
  // Heartbeats come all the time, and are old when the app starts again.
  if (linked !== state.modules) rememberModules(store)
  settlePairConfirmed(store)
  confirmPairingsFromServer(store)
}
