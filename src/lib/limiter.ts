/** Lets so many tasks run at a time; the others wait in line. */
export function createLimiter(most: number) {
  let running = 0
  const waiting: (() => void)[] = []

  return async function inLine<T>(run: () => Promise<T>): Promise<T> {
    if (running < most) running++
    else await new Promise<void>(resolve => waiting.push(resolve))
    try {
      return await run()
    } finally {
      // The next one takes over the place.
      const next = waiting.shift()
      if (next) next()
      else running--
    }
  }
}
