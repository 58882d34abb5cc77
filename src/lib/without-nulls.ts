type WithoutNulls<T> = { [K in keyof T]: Exclude<T[K], null> }

/** JSON says null where our records leave a field out. */
export function withoutNulls<T extends object>(record: T): WithoutNulls<T> {
  return Object.fromEntries(Object.entries(record).filter(([, value]) => value !== null)) as WithoutNulls<T>
}
