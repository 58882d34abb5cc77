import { useRef, useState } from 'react'

/**
 * Runs one request of a page at a time, however many buttons, done keys and messages ask for it. A request that
 * answers "leaving" has done all that the page is for: the page stays busy until it is replaced.
 */
export function useBusy() {
  const running = useRef(false)
  const [busy, setBusy] = useState(false)

  async function run(request: () => Promise<'leaving' | undefined>) {
    if (running.current) return
    running.current = true
    setBusy(true)
    let end: 'leaving' | undefined
    try {
      end = await request()
    } finally {
      if (end !== 'leaving') {
        running.current = false
        setBusy(false)
      }
    }
  }

  return { busy, run }
}
