/**
 * Answers whether the time is up. It is as soon as one of two clocks says so: one can be set back, the other stands
 * still while the phone sleeps.
 */
export function deadlineIn(ms: number): () => boolean {
  const [wallClock, uptime] = [Date.now() + ms, performance.now() + ms]
  return () => Date.now() > wallClock || performance.now() > uptime
}

/** Answers how many milliseconds ago it was made, by the clock that says more. */
export function stopwatch(): () => number {
  const [wallClock, uptime] = [Date.now(), performance.now()]
  return () => Math.max(Math.abs(Date.now() - wallClock), performance.now() - uptime)
}
