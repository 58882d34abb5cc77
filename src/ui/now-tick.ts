import { useLayoutEffect, useRef, useState, useSyncExternalStore } from 'react'
import { MINUTE_MS } from '@/lib/time'
import { appState } from '@/platform'

/** The current time, renewed at every interval while the view shows; never without one. */
export function useNowTick(interval?: number): number {
  const [now, setNow] = useState(Date.now)
  const wasShown = useRef(false)
  // Before the first frame of a tab that comes back: its time stood still while it was hidden.
  useLayoutEffect(() => {
    const comesBack = wasShown.current
    wasShown.current = true
    if (interval === undefined) return
    const renew = () => setNow(Date.now())
    if (comesBack) renew()
    return lookEvery(interval, renew)
  }, [interval])
  return now
}

export const useMinuteTick = () => useNowTick(MINUTE_MS)

/** What `read` makes of the current time, for long lists: whoever shows it is drawn anew only when that has changed. */
export const useByMinute = <T extends string | number>(read: (now: number) => T): T =>
  useSyncExternalStore(onMinute, () => readNow(read))

const readNow = <T>(read: (now: number) => T) => read(Date.now())

const onMinute = (look: () => void) => lookEvery(MINUTE_MS, look)

/** Looks again and again, and when the app returns: the phone may have slept for hours, and its timers with it. */
export function lookEvery(interval: number, look: () => void): () => void {
  const timer = setInterval(look, interval)
  const stop = appState.subscribe(state => state === 'active' && look())
  return () => {
    clearInterval(timer)
    stop()
  }
}
