/**
 * Answers whether the time is up. It is as soon as one of two clocks says so: one can be set back, the other stands
 * still while the phone sleeps.
 */
export function deadlineIn(ms: number): () => boolean {
  const [wallClock, uptime] = [Date.now() + ms, performance.now() + ms]
  return () => Date.now() > wallClock || performance.now() > uptime
}
