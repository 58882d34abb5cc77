import { useRef, useState } from 'react'
import { reportMistake } from './report-mistake'

/** A request that the form itself turns down, or an answer that has a text of its own; the text is for the user. */
export class FormError extends Error {}

export type Request = ReturnType<typeof useBusy>

/**
 * Runs one request of a page at a time, however many buttons, done keys and messages ask for it. What it throws is
 * held as `failure` until the next one begins; `RequestError` shows it. A request that answers "leaving" has done all
 * that the page is for: the page stays busy until it is replaced.
 */
export function useBusy() {
  const running = useRef(false)
  const [busy, setBusy] = useState(false)
  const [failure, setFailure] = useState<unknown>(null)

  async function run(request: () => Promise<'leaving' | undefined>) {
    if (running.current) return
    running.current = true
    setBusy(true)
    setFailure(null)
    const end = await request().catch(hold)
    if (end === 'leaving') return
    running.current = false
    setBusy(false)
  }

  function hold(error: unknown) {
    if (!(error instanceof FormError)) reportMistake(error)
    setFailure(error)
  }

  /** For what changes the entries: while they are on their way they stay on the screen as they were sent. */
  const edit =
    <Values extends unknown[]>(change: (...values: Values) => void) =>
    (...values: Values) => {
      if (running.current) return
      setFailure(null)
      change(...values)
    }

  return { busy, run, edit, failure, forgetFailure: () => setFailure(null) }
}
