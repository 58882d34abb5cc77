import type { StoreApi } from 'zustand'

/** Tells when one of these fields of a store has another value. Answers how to stop. */
export const onChange = <T>(
  { subscribe }: Pick<StoreApi<T>, 'subscribe'>,
  fields: readonly (keyof T)[],
  run: () => void,
): (() => void) =>
  subscribe((now, before) => {
    if (fields.some(field => now[field] !== before[field])) run()
  })
