import { expect, test, vi } from 'vitest'
import { noteRevocation, revocationsEnd } from './revocations'

test('whoever waits for what is being taken from somebody waits for all of it, and for nobody else', async () => {
  vi.useFakeTimers()
  const ended: string[] = []
  const take = (personId: string, ms: number) =>
    noteRevocation(personId, new Promise((_, fail) => setTimeout(fail, ms))).catch(() => {})
  const wait = (personId: string) => revocationsEnd(personId).then(() => ended.push(personId))

  void take('2', 1000)
  void take('2', 500)
  for (const personId of ['2', '3']) void wait(personId)
  await vi.advanceTimersByTimeAsync(900)
  expect(ended).toEqual(['3'])
  void take('2', 1000)
  await vi.advanceTimersByTimeAsync(900)
  expect(ended).toEqual(['3'])
  await vi.advanceTimersByTimeAsync(200)
  expect(ended).toEqual(['3', '2'])
})
