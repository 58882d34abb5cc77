import { isRecord } from '@/lib/is-record'

/** The list in an answer, bare or as its `results`. Whatever else came is no empty list: it must not wipe what we know. */
export function listOf<T>({ data }: { data: unknown }): T[] {
  const list = isRecord(data) ? (data.results ?? []) : data
  if (Array.isArray(list)) return list
  throw new Error('The server’s answer holds no list')
}
