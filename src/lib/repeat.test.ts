import { expect, test, vi } from 'vitest'
import { repeat } from './repeat'

test('a slow run is never joined by the next one, and a failed one does not end the row', async () => {
  vi.useFakeTimers()
  const ends: ((error?: Error) => void)[] = []
  const run = vi.fn(
    () => new Promise<void>((resolve, reject) => ends.push(error => (error ? reject(error) : resolve()))),
  )
  const stop = repeat(run, 1000)
  await vi.advanceTimersByTimeAsync(4500)
  expect(run).toHaveBeenCalledOnce()

  ends[0]?.(new Error('no answer'))
  await vi.advanceTimersByTimeAsync(1000)
  expect(run).toHaveBeenCalledTimes(2)

  stop()
  ends[1]?.()
  await vi.advanceTimersByTimeAsync(5000)
  expect(run).toHaveBeenCalledTimes(2)
})
