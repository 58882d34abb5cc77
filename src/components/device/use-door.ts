import { useIsFocused } from 'expo-router'
import { useEffect, useLayoutEffect, useState } from 'react'
import { repeat } from '@/lib/repeat'
import type { DoorObservation } from '@/model/door-state/door-observation'
import { DOOR_POLL_MS, doorPollWanted } from '@/model/door-state/door-poll'
import { doorTickMs } from '@/model/door-state/door-texts'
import { hubKey, type Module } from '@/model/records/module'
import { appState } from '@/platform'
import { useStore } from '@/store/device-store'
import { doorOf } from '@/store/door-now'

export { DOOR_POLL_MS, doorOf }

/** The hub's door, kept current, and the time by which it was judged: judge everything about it by that time. */
export function useDoor(module: Module | undefined): { door: DoorObservation | undefined; now: number } {
  const hub = module && hubKey(module)
  const reading = useStore(state => hub && state.deviceDoor[hub])
  const server = useStore(state => hub && state.serverDoor[hub])
  const sighting = useStore(state => hub && state.sensorSeen[hub])
  const [now, setNow] = useState(Date.now)
  const door = module && doorOf(module, reading || undefined, server || undefined, sighting || undefined, now)
  const tick = doorTickMs(door, now)

  // Before it shows: by an older time a new reading would lie in the future.
  // biome-ignore lint/correctness/useExhaustiveDependencies: a new reading is judged by the time of its arrival
  useLayoutEffect(() => setNow(Date.now()), [reading, server])
  // biome-ignore lint/correctness/useExhaustiveDependencies: each tick sets the next one
  useEffect(() => {
    const timer = setTimeout(() => setNow(Date.now()), tick)
    return () => clearTimeout(timer)
  }, [tick, now])

  return { door, now }
}

/** Asks the server for the doors each second, while somebody looks and it has something to say. */
export function useDoorPoll(): void {
  const isFocused = useIsFocused()
  const isWanted = useStore(doorPollWanted)
  const runs = isFocused && isWanted
  useEffect(() => (runs ? pollDoorsWhileActive() : undefined), [runs])
}

/** Answers how to stop. */
export function pollDoorsWhileActive(): () => void {
  let isPolling = false
  async function poll() {
    if (isPolling || appState.current() !== 'active') return
    isPolling = true
    await useStore.getState().pollDoors()
    isPolling = false
  }
  void poll()
  const stopTicks = repeat(poll, DOOR_POLL_MS)
  const stopReturns = appState.subscribe(state => state === 'active' && void poll())
  return () => {
    stopTicks()
    stopReturns()
  }
}
