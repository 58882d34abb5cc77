import type { TextKey } from '@/i18n/dictionaries/dictionary'
import type { WifiAttempt } from '@/protocol/info-text'
import type { WifiVerdict } from './judge'

/** Below this a network counts as weak, in dBm. */
export const WEAK_RSSI = -70

/** What a person can do after a failure. */
export type WifiAction = 'password' | 'retry' | 'choose' | 'check' | 'forget'

interface FailureCopy {
  message: TextKey
  hint?: TextKey
  /** The first one is the main button. */
  actions: readonly WifiAction[]
}

export const FAILURE_COPY = {
  password: { message: 'wifi.err.password', hint: 'wifi.fix.password', actions: ['password'] },
  weak: { message: 'wifi.err.weak', hint: 'wifi.fix.weak', actions: ['retry'] },
  passwordOrWeak: { message: 'wifi.err.passwordOrWeak', actions: ['password', 'retry'] },
  notFound: { message: 'wifi.err.notFound', hint: 'wifi.fix.notFound', actions: ['choose'] },
  dhcp: { message: 'wifi.err.dhcp', hint: 'wifi.fix.dhcp', actions: ['retry'] },
  noInternet: { message: 'wifi.err.noInternet', hint: 'wifi.fix.noInternet', actions: ['retry'] },
  blocked: { message: 'wifi.err.blocked', hint: 'wifi.fix.blocked', actions: ['choose'] },
  serverDown: { message: 'wifi.err.serverDown', hint: 'wifi.fix.serverDown', actions: ['retry'] },
  refused: { message: 'wifi.err.refused', hint: 'wifi.fix.refused', actions: ['retry'] },
  couldntJoin: {
    message: 'wifi.err.couldntJoin',
    hint: 'wifi.fix.couldntJoin',
    actions: ['password', 'forget'],
  },
  noServer: { message: 'wifi.err.noServer', hint: 'wifi.fix.noServer', actions: ['retry', 'forget'] },
  unconfirmed: { message: 'wifi.err.unconfirmed', actions: ['check'] },
  lostLock: { message: 'wifi.err.lostLock', hint: 'wifi.fix.lostLock', actions: ['retry'] },
  suspended: { message: 'wifi.state4', actions: ['retry'] },
  needsInternet: { message: 'wifi.err.needsInternet', hint: 'net.noServer.message', actions: ['retry'] },
  sendFailed: { message: 'wifi.failed', actions: ['retry'] },
} satisfies Record<string, FailureCopy>

export type WifiFailureKey = keyof typeof FAILURE_COPY

/** Why the access point turned the hub away: codes of the Wi-Fi standard, from 200 on those of the hub's own radio. */
const PASSWORD_CODES = [2, 14, 15, 202, 204]
const NOT_FOUND_CODE = 201
const WEAK_CODES = [200, 203, 205]

/** `rssi` is how the phone hears the network; none when it doesn't. */
export function wifiFailure(
  { stage, code }: WifiAttempt,
  rssi: number | undefined,
  isServerReachable: boolean,
): WifiFailureKey {
  if (stage === 2) return 'dhcp'
  if (stage === 3) return 'noInternet'
  if (stage === 4) return isServerReachable ? 'blocked' : 'serverDown'
  if (stage === 5) return 'refused'
  if (stage !== 1) return 'couldntJoin'
  if (code === NOT_FOUND_CODE) return 'notFound'
  if (WEAK_CODES.includes(code)) return 'weak'
  if (!PASSWORD_CODES.includes(code)) return 'couldntJoin'
  if (rssi === undefined) return 'passwordOrWeak'
  return rssi < WEAK_RSSI ? 'weak' : 'password'
}

export function failureFor(
  { attempt, timedOut }: Extract<WifiVerdict, { kind: 'failed' }>,
  rssi: number | undefined,
  isServerReachable: boolean,
): WifiFailureKey {
  if (attempt && !timedOut) return wifiFailure(attempt, rssi, isServerReachable)
  return timedOut === 'server' ? 'noServer' : 'couldntJoin'
}
