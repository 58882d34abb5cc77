/** Hubs that have an unlock under way, in lower case. */
const hubs = new Set<string>()

export const isUnlocking = (hubId: string) => hubs.has(hubId.toLowerCase())

/** Answers how to say that the unlock has ended. */
export function beginUnlocking(hubId: string): () => void {
  const key = hubId.toLowerCase()
  hubs.add(key)
  return () => void hubs.delete(key)
}
