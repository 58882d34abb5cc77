import { expect, test } from 'vitest'
import { singleFlight } from './single-flight'

test('callers share a running flight, and a forgotten one does not end its successor', async () => {
  const landings: ((text: string) => void)[] = []
  const load = singleFlight((_: number) => new Promise<string>(resolve => landings.push(resolve)))

  const first = load(7)
  expect(load(7)).toBe(first)
  load.forget()
  const second = load(7)
  landings[0]?.('old')
  await first
  expect(load(7)).toBe(second)

  landings[1]?.('new')
  expect(await second).toBe('new')
  load(7)
  expect(landings).toHaveLength(3)
})
