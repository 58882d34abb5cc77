/** Runs again and again, but never beside itself: a slow run only makes the next one late. Answers how to stop. */
export function repeat(run: () => Promise<unknown>, everyMs: number): () => void {
  let isRunning = false
  const timer = setInterval(async () => {
    if (isRunning) return
    isRunning = true
    await run().catch(() => {})
    isRunning = false
  }, everyMs)
  return () => clearInterval(timer)
}
