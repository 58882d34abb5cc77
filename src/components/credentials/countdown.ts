import { useLayoutEffect, useState } from 'react'

const secondsUntil = (deadline: number | null) =>
  deadline === null ? 0 : Math.max(0, Math.ceil((deadline - Date.now()) / 1000))

/** Whole seconds until a time, renewed every second until it has come; 0 without one. */
export function useSecondsLeft(deadline: number | null): number {
  const [left, setLeft] = useState(() => secondsUntil(deadline))
  // Before the frame is shown, or a new deadline would begin with the last one's seconds.
  useLayoutEffect(() => {
    setLeft(secondsUntil(deadline))
    if (deadline === null) return
    const timer = setInterval(() => {
      setLeft(secondsUntil(deadline))
      if (Date.now() >= deadline) clearInterval(timer)
    }, 1000)
    return () => clearInterval(timer)
  }, [deadline])
  return left
}

/** A time that the server gave as a number of seconds from now. */
export const inSeconds = (seconds: number) => Date.now() + seconds * 1000
