/**
 * Answers how to ask for a run. It comes once nobody has asked for it during `ms`, however often they did before. After
 * each wait it should look at `isNewest`: a newer run follows otherwise.
 */
export function whenQuiet(ms: number, run: (isNewest: () => boolean) => Promise<void>): () => void {
  let newest = 0
  let timer: ReturnType<typeof setTimeout> | undefined
  return () => {
    const mine = ++newest
    clearTimeout(timer)
    timer = setTimeout(() => void run(() => mine === newest), ms)
  }
}
