import { useEffect, useState } from 'react'
import type { Unsubscribe } from '@/platform'
import { useStore } from '@/store/device-store'

const SETTLE_MS = 400
const CAP_MS = 5000

/** True once the first full load has settled, or takes too long; it stays true. */
export function useFirstLoadDone(): boolean {
  const [done, setDone] = useState(false)
  useEffect(() => afterFirstLoad(() => setDone(true)), [])
  return done
}

export function afterFirstLoad(run: () => void): Unsubscribe {
  let settle: ReturnType<typeof setTimeout> | undefined
  const cap = setTimeout(finish, CAP_MS)
  const stopWatching = useStore.subscribe(({ loading }, before) => {
    if (loading === before.loading) return
    clearTimeout(settle)
    if (!loading) settle = setTimeout(finish, SETTLE_MS)
  })
  function stop() {
    clearTimeout(cap)
    clearTimeout(settle)
    stopWatching()
  }
  function finish() {
    stop()
    run()
  }
  return stop
}
