import { useEffect, useState } from 'react'

/** A finger that is on its way can't follow what moves: it was meant for what stood there before. */
export const ON_ITS_WAY_MS = 400

/** Whether what has just come may take touches yet. */
export function useSettled(): boolean {
  const [isSettled, setSettled] = useState(false)
  useEffect(() => {
    const timer = setTimeout(setSettled, ON_ITS_WAY_MS, true)
    return () => clearTimeout(timer)
  }, [])
  return isSettled
}
