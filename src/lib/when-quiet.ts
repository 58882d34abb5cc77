import { newestOf } from './newest'

/**
 * Answers how to ask for a run. It comes once nobody has asked for it during `ms`, however often they did before. After
 * each wait it should look at `isNewest`: a newer run follows otherwise.
 */
export function whenQuiet(ms: number, run: (isNewest: () => boolean) => Promise<void>): () => void {
  const begin = newestOf()
  let timer: ReturnType<typeof setTimeout> | undefined
  return () => {
    const isNewest = begin()
    clearTimeout(timer)
    timer = setTimeout(() => void run(isNewest), ms)
  }
}
