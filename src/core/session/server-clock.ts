let offset = 0

/** The server's time, for comparing with times that it issued. */
export const serverNowMs = () => inServerTime(Date.now())

export const inServerTime = (phoneTime: number) => phoneTime + offset

export function noteServerTime(serverTime: number, now = Date.now()) {
  if (Number.isFinite(serverTime) && serverTime > 0) offset = serverTime - now
}

/** Takes the text of an HTTP Date header. */
export function noteServerDate(date: unknown, now?: number) {
  if (typeof date === 'string') noteServerTime(Date.parse(date), now)
}
