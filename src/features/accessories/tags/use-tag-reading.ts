import { useIsFocused } from 'expo-router'
import { useEffect, useEffectEvent, useRef, useState } from 'react'
import type { Unsubscribe } from '@/platform'
import { awaitTag, type ReadProblem } from './read-tag'

/** Reads one tag while it is wanted and the page in front. A problem ends that until somebody tries again. */
export function useTagReading(isWanted: boolean, onTag: (uid: string) => void) {
  const isFocused = useIsFocused()
  const [problem, setProblem] = useState<ReadProblem>()
  const reading = useRef<Unsubscribe>(undefined)
  const start = useEffectEvent(() => awaitTag({ onTag: uid => onTag(uid), onProblem: setProblem }))
  const runs = isWanted && isFocused && problem === undefined
  useEffect(() => {
    if (!runs) return
    const stop = start()
    reading.current = stop
    return stop
  }, [runs])

  return {
    problem,
    again: () => setProblem(undefined),
    /** At once: a tag that comes while the page changes must not count. */
    stop: () => reading.current?.(),
  }
}
