import { afterEach, expect, test, vi } from 'vitest'
import { createStore } from 'zustand'
import { savedStore, whenRestored } from './saved-store'

interface Notes {
  language: string
  names: Record<string, string>
}

afterEach(() => vi.useRealTimers())

function open(stored: string | null | Error, failures = 0) {
  const records = new Map<string, string | null>()
  const storage = {
    getItem: async () => {
      if (stored instanceof Error) throw stored
      if (failures-- > 0) throw new Error('busy')
      return stored
    },
    setItem: vi.fn(async (key: string, text: string) => void records.set(key, text)),
    removeItem: async () => {},
  }
  const store = createStore<Notes>()(
    savedStore(() => ({ language: 'en', names: {} }), {
      name: 'notes',
      storage,
      version: 2,
      migrate: old => ({ names: {}, language: (old as { lang: string }).lang.toLowerCase() }),
    }),
  )
  const written = () => JSON.parse(records.get('notes') ?? 'null')
  return { store, storage, written }
}

const record = (state: unknown, version = 2) => JSON.stringify({ state, version })

test('a change made before the record was read is laid over it', async () => {
  const { store, storage, written } = open(record({ language: 'fa', names: { a: 'Ada' } }))
  store.setState(s => ({ names: { ...s.names, b: 'Bo' } }))
  expect(store.getState().names).toEqual({ b: 'Bo' })
  expect(storage.setItem).not.toHaveBeenCalled()

  await whenRestored(store)
  const both = { language: 'fa', names: { a: 'Ada', b: 'Bo' } }
  expect(store.getState()).toEqual(both)
  expect(written()).toEqual({ state: both, version: 2 })
})

test('a change is kept at whatever moment of the start it comes', async () => {
  for (let moment = 0; moment < 10; moment++) {
    const { store, written } = open(record({ language: 'fa', names: { a: 'Ada' } }))
    for (let tick = 0; tick < moment; tick++) await Promise.resolve()
    store.setState(s => ({ names: { ...s.names, b: 'Bo' } }))
    await whenRestored(store)
    expect(written().state).toEqual({ language: 'fa', names: { a: 'Ada', b: 'Bo' } })
  }
})

test('a reader that fails on the restored state keeps nobody waiting', async () => {
  const { store } = open(record({ language: 'fa', names: {} }))
  store.subscribe(() => {
    throw new Error('no such language')
  })
  await Promise.allSettled([whenRestored(store)])
  expect(store.getState().language).toBe('fa')
})

test('an early change back to the default counts too', async () => {
  const { store } = open(record({ language: 'fa', names: {} }))
  store.setState({ language: 'en' })
  await whenRestored(store)
  expect(store.getState().language).toBe('en')
})

test('later changes are written as they come, and restoring alone writes nothing', async () => {
  const { store, storage, written } = open(record({ language: 'fa', names: {} }))
  await whenRestored(store)
  expect(storage.setItem).not.toHaveBeenCalled()
  store.setState({ language: 'en' })
  expect(written().state.language).toBe('en')
})

test.each([
  { failures: 1, isThereAtStart: true },
  { failures: 5, isThereAtStart: undefined },
])(
  'a record that the phone reads only after $failures failures is neither forgotten nor written over',
  async ({ failures, isThereAtStart }) => {
    vi.useFakeTimers()
    const { store, storage, written } = open(record({ language: 'fa', names: {} }), failures)
    store.setState({ names: { a: 'Ada' } })
    await vi.advanceTimersByTimeAsync(10_000)
    expect(await whenRestored(store)).toBe(isThereAtStart)
    expect(storage.setItem).toHaveBeenCalledTimes(isThereAtStart ? 1 : 0)
    await vi.advanceTimersByTimeAsync(15_000)
    expect(store.getState()).toEqual({ language: 'fa', names: { a: 'Ada' } })
    expect(written().state).toEqual(store.getState())
  },
)

test('a record that the phone can never read again makes way for a new one', async () => {
  vi.useFakeTimers()
  const { store, written } = open(new Error('damaged'))
  store.setState({ language: 'fa' })
  await vi.advanceTimersByTimeAsync(180_000)
  expect(written().state.language).toBe('fa')
})

test('whoever has signed in meanwhile is not replaced by a record that the phone reads late', async () => {
  vi.useFakeTimers()
  const { store, storage, written } = open(record({ language: 'fa', names: { a: 'Ada' } }), 5)
  await vi.advanceTimersByTimeAsync(10_000)
  storage.setItem.mockRejectedValueOnce(new Error('busy'))
  const whole = { language: 'en', names: { b: 'Bob' } }
  store.setState(whole, true)
  await vi.advanceTimersByTimeAsync(30_000)
  expect([store.getState(), written().state]).toEqual([whole, whole])
})

test('a change made while the phone is full is kept once it has room', async () => {
  vi.useFakeTimers()
  const { store, storage, written } = open(null)
  await whenRestored(store)
  storage.setItem.mockRejectedValueOnce(new Error('full')).mockRejectedValueOnce(new Error('full'))
  store.setState({ language: 'fa' })
  await vi.advanceTimersByTimeAsync(60_000)
  expect(written().state.language).toBe('fa')
  expect(storage.setItem).toHaveBeenCalledTimes(3)
})

test.each([
  ['an older version', record({ lang: 'FA' }, 1), 'fa'],
  ['a version that its migration fails on', record({}, 1), 'en'],
  ['a map that a newer app has kept as a list', record({ language: 'fa', names: ['Ada'] }), 'fa'],
  ['broken text', '{"state":', 'en'],
  ['another kind of value', '[7]', 'en'],
  ['a storage that fails', new Error('locked'), 'en'],
])('a start with %s', async (_, stored, language) => {
  vi.useFakeTimers()
  const { store } = open(stored)
  await vi.advanceTimersByTimeAsync(10_000)
  await whenRestored(store)
  expect(store.getState()).toEqual({ language, names: {} })
})
