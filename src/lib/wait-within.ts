export type WaitResult<T> = { completed: true; value: T } | { completed: false }

/** Waits for so long at most. What comes later is dropped, a failure in time is passed on. */
export async function waitWithin<T>(work: Promise<T>, ms: number): Promise<WaitResult<T>> {
  let timer: ReturnType<typeof setTimeout> | undefined
  const timeUp = new Promise<WaitResult<T>>(resolve => {
    if (ms <= 0) resolve({ completed: false })
    else timer = setTimeout(() => resolve({ completed: false }), ms)
  })
  try {
    return await Promise.race([timeUp, work.then(value => ({ completed: true, value }) as const)])
  } finally {
    clearTimeout(timer)
  }
}

/** The same for callers who can't go on without the value: fails once the time is up. */
export async function inTime<T>(
  work: Promise<T>,
  ms: number,
  failure = () => new Error(`Nothing came within ${ms} ms`),
): Promise<T> {
  const result = await waitWithin(work, ms)
  if (!result.completed) throw failure()
  return result.value
}
