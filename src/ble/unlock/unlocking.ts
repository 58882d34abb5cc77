import { type HubKey, hubKeyOf } from '@/model/records/module'

/** Hubs that have an unlock under way. */
const hubs = new Set<HubKey>()

export const isUnlocking = (hubId: string) => hubs.has(hubKeyOf(hubId))

/** Answers how to say that the unlock has ended. */
export function beginUnlocking(hubId: string): () => void {
  const key = hubKeyOf(hubId)
  hubs.add(key)
  return () => void hubs.delete(key)
}
