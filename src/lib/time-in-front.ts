import { appState } from '@/platform'

/**
 * Runs once the app has been on the screen for so long without a break. While it is away Android stops its timers, and on
 * the return all of them are due at once: before the radio could tell what has happened meanwhile. Answers how to stop.
 */
export function afterTimeInFront(ms: number, run: () => void): () => void {
  let timer: ReturnType<typeof setTimeout> | undefined
  const stop = () => {
    clearTimeout(timer)
    unsubscribe()
  }
  const end = () => {
    stop()
    run()
  }
  const count = (isInFront: boolean) => {
    clearTimeout(timer)
    timer = isInFront ? setTimeout(end, ms) : undefined
  }
  const unsubscribe = appState.subscribe(state => count(state === 'active'))
  count(appState.current() === 'active')
  return stop
}

/** For work that looks again and again: `run` can ask whether so much time in front has passed. */
export async function withTimeInFront<T>(
  ms: number,
  run: (isTimeUp: () => boolean) => Promise<T>,
): Promise<T> {
  let isTimeUp = false
  const stop = afterTimeInFront(ms, () => {
    isTimeUp = true
  })
  return run(() => isTimeUp).finally(stop)
}
