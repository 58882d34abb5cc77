import { useEffect, useState } from 'react'
import { MINUTE_MS } from '@/lib/time'

/** The current time, renewed at every interval while the view shows; never without one. */
export function useNowTick(interval?: number): number {
  const [now, setNow] = useState(Date.now)
  useEffect(() => {
    if (interval === undefined) return
    const timer = setInterval(() => setNow(Date.now()), interval)
    return () => clearInterval(timer)
  }, [interval])
  return now
}

export const useMinuteTick = () => useNowTick(MINUTE_MS)
