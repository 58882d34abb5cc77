import { useEffect, useState } from 'react'

/** A finger that is on its way can't follow what moves: it was meant for what stood there before. */
export const ON_ITS_WAY_MS = 400

/** Whether what has just come, or moved to another `place`, may take touches yet. */
export function useSettled(place = ''): boolean {
  const [settled, setSettled] = useState<string>()
  useEffect(() => {
    const timer = setTimeout(setSettled, ON_ITS_WAY_MS, place)
    return () => clearTimeout(timer)
  }, [place])
  return settled === place
}
