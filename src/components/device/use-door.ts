import { useIsFocused } from 'expo-router'
import { useEffect, useLayoutEffect, useRef, useState } from 'react'
import { shallow } from 'zustand/shallow'
import { repeat } from '@/lib/repeat'
import type { DoorObservation } from '@/model/door-state/door-observation'
import { DOOR_POLL_MS, doorPollWanted } from '@/model/door-state/door-poll'
import { doorTickMs } from '@/model/door-state/door-texts'
import type { Module } from '@/model/records/module'
import { appState } from '@/platform'
import { type DeviceState, useStore } from '@/store/device-store'
import { doorNow } from '@/store/door-now'

/** A reading that says the same again is no news until the last one is this old. */
const SAME_MS = 20_000

/** The hub's door, kept current, and the time by which it was judged: judge everything about it by that time. */
export function useDoor(module: Module | undefined): { door: DoorObservation | undefined; now: number } {
  const door = useStore(useNews(state => module && doorNow(module, Date.now(), state)))
  const [now, setNow] = useState(Date.now)
  const tick = doorTickMs(door, now)

  // Before it shows: by an older time a new reading would lie in the future.
  // biome-ignore lint/correctness/useExhaustiveDependencies: a new reading is judged by the time of its arrival
  useLayoutEffect(() => setNow(Date.now()), [door])
  // biome-ignore lint/correctness/useExhaustiveDependencies: each tick sets the next one
  useEffect(() => {
    const renew = () => setNow(Date.now())
    const timer = setTimeout(renew, tick)
    // The phone may have slept for hours, and its timers with it: what was current then is an old report now.
    const stop = appState.subscribe(state => state === 'active' && renew())
    return () => {
      clearTimeout(timer)
      stop()
    }
  }, [tick, now])

  return { door, now }
}

/** The door as last told, while nothing but the time of the reading has moved: hubs are read every few seconds. */
function useNews(look: (state: DeviceState) => DoorObservation | undefined) {
  const told = useRef<DoorObservation>(undefined)
  return (state: DeviceState) => {
    const [last, door] = [told.current, look(state)]
    const isSame =
      last !== undefined &&
      door !== undefined &&
      Math.abs((door.observedAt ?? 0) - (last.observedAt ?? 0)) < SAME_MS &&
      shallow({ ...last, observedAt: door.observedAt }, door)
    if (!isSame) told.current = door
    return told.current
  }
}

/** Asks the server for the doors each second, while somebody looks and it has something to say. */
export function useDoorPoll(): void {
  const isFocused = useIsFocused()
  const isWanted = useStore(doorPollWanted)
  const runs = isFocused && isWanted
  useEffect(() => (runs ? pollDoorsWhileActive() : undefined), [runs])
}

/** Answers how to stop. Polls at the same time share one request. */
function pollDoorsWhileActive(): () => void {
  const poll = async () => {
    if (appState.current() === 'active') await useStore.getState().pollDoors()
  }
  void poll()
  const stopTicks = repeat(poll, DOOR_POLL_MS)
  const stopReturns = appState.subscribe(state => state === 'active' && void poll())
  return () => {
    stopTicks()
    stopReturns()
  }
}
