/** How far the server's clock is ahead of the phone's; none before the server has told its time. */
let aheadMs: number | undefined

export const knowsServerTime = () => aheadMs !== undefined

/** The server's time, for comparing with times that it issued. */
export const serverNowMs = () => inServerTime(Date.now())

export const inServerTime = (phoneTime: number) => phoneTime + (aheadMs ?? 0)

export function noteServerTime(serverTime: number, now = Date.now()) {
  if (Number.isFinite(serverTime) && serverTime > 0) aheadMs = serverTime - now
}

/** Takes the text of an HTTP Date header. */
export function noteServerDate(date: unknown, now?: number) {
  if (typeof date === 'string') noteServerTime(Date.parse(date), now)
}
