import { storage as plainStorage, type TextStorage } from '@/platform'
import { createSerializer } from './serializer'

/**
 * What the phone keeps under one key. Each call waits for the ones before: the phone may finish two writes in either
 * order, and a late removal would take a newer value with it. All of them reject when the storage fails.
 */
export interface SavedRecord<T> {
  /** Undefined where nothing is stored, or nothing that fits. */
  read(): Promise<T | undefined>
  write(value: T): Promise<void>
  /** Changes what is stored, with no other write in between. The same value back leaves it alone. */
  update(change: (value: T | undefined) => T | undefined): Promise<void>
  clear(): Promise<void>
}

/**
 * A record kept as JSON. `parse` gets what lies on the phone, perhaps written by an older app, and gives today's form
 * or nothing.
 */
export const savedRecord = <T>(
  key: string,
  parse: (stored: unknown) => T | undefined,
  storage?: TextStorage,
): SavedRecord<T> => saved(key, text => parse(JSON.parse(text)), JSON.stringify, storage)

/** A record that is one text, kept as it stands. */
export const savedText = (key: string, storage?: TextStorage): SavedRecord<string> =>
  saved(
    key,
    text => text,
    text => text,
    storage,
  )

function saved<T>(
  key: string,
  parse: (text: string) => T | undefined,
  format: (value: T) => string,
  storage = plainStorage,
): SavedRecord<T> {
  const next = createSerializer()

  async function read() {
    const text = await storage.getItem(key)
    try {
      return text === null ? undefined : parse(text)
    } catch {
      return undefined
    }
  }
  const write = async (value: T) => storage.setItem(key, format(value))

  return {
    read: () => next(read),
    write: value => next(() => write(value)),
    update: change =>
      next(async () => {
        const before = await read()
        const after = change(before)
        if (after !== before && after !== undefined) await write(after)
      }),
    clear: () => next(async () => storage.removeItem(key)),
  }
}
