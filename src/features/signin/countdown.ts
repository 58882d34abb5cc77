import { useEffect, useState } from 'react'

/** Whole seconds until a time, renewed every second until it has come; 0 without one. */
export function useSecondsLeft(deadline: number | null): number {
  const [, tick] = useState(0)
  useEffect(() => {
    if (deadline === null) return
    const timer = setInterval(() => {
      tick(count => count + 1)
      if (Date.now() >= deadline) clearInterval(timer)
    }, 1000)
    return () => clearInterval(timer)
  }, [deadline])
  return deadline === null ? 0 : Math.max(0, Math.ceil((deadline - Date.now()) / 1000))
}

/** A time that the server gave as a number of seconds from now. */
export const inSeconds = (seconds: number) => Date.now() + seconds * 1000
