import { useEffect, useEffectEvent, useRef, useState } from 'react'
import { devicesAPI } from '@/core/api/devices'

/** The quiet after the last hub that was found: one request for all that are heard together. */
const LOOKUP_DEBOUNCE_MS = 400
const LOOKUP_BATCH = 20

/**
 * Which of the hubs around the user may claim. When the server can't tell, all are offered but those that it has ruled
 * out already: the claim decides.
 */
export function useClaimableLookup(scannedIds: string[], claimedIds: ReadonlySet<string>) {
  const [answers, setAnswers] = useState<Readonly<Record<string, boolean>>>({})
  const [hasFailed, setFailed] = useState(false)
  const [isAsking, setAsking] = useState(false)
  /** An answer from before a reset is none. */
  const generation = useRef(0)

  const foreign = scannedIds.filter(id => !claimedIds.has(id))
  const unknown = foreign.filter(id => answers[id] === undefined)
  // Its content decides: the lists are new with each render.
  const next = unknown.slice(0, LOOKUP_BATCH).join()

  const ask = useEffectEvent(async (ids: string[]) => {
    const own = generation.current
    setAsking(true)
    const claimable = await askServer(ids)
    setAsking(false)
    if (own !== generation.current) return
    if (!claimable) return setFailed(true)
    setAnswers(before => ({ ...before, ...Object.fromEntries(ids.map(id => [id, claimable.has(id)])) }))
  })
  useEffect(() => {
    if (hasFailed || isAsking || !next) return
    const timer = setTimeout(() => void ask(next.split(',')), LOOKUP_DEBOUNCE_MS)
    return () => clearTimeout(timer)
  }, [next, hasFailed, isAsking])

  return {
    visible: foreign.filter(id => (hasFailed ? answers[id] !== false : answers[id])),
    pending: !hasFailed && unknown.length > 0,
    hasForeign: foreign.length > 0,
    reset() {
      generation.current++
      setAnswers({})
      setFailed(false)
    },
  }
}

/** None when there is no answer, or none that makes sense. */
async function askServer(ids: string[]): Promise<ReadonlySet<string> | undefined> {
  const answer = await devicesAPI.claimable(ids).catch(() => undefined)
  const claimable = answer?.data.claimable
  return Array.isArray(claimable) ? new Set(claimable.map(id => String(id).toUpperCase())) : undefined
}
