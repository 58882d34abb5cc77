import { MINUTE_MS, parseTime } from '@/lib/time'

/** A hub whose last heartbeat is younger than this is online through the server. */
export const CLOUD_ONLINE_WINDOW_MS = 150_000

/** By the phone's own clock; a heartbeat ahead of it counts. */
export function isCloudOnline(lastHeartbeat: string | null | undefined, now: number): boolean {
  const at = parseTime(lastHeartbeat)
  return at !== undefined && now - at < CLOUD_ONLINE_WINDOW_MS
}

export function minsAgoFromIso(iso: string, now: number): number {
  return Math.max(0, Math.floor((now - Date.parse(iso)) / MINUTE_MS))
}
