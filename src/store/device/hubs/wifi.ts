import type { NetState } from '@/protocol/lock-protocol'
import type { Slice } from '../base/slice'
import type { UnlockOptions } from '../base/unlock-types'

/** "forgot": the hub has no network any more. "invalid": a toast has told what is too long. */
export type LockWifiResult = 'sent' | 'forgot' | 'invalid' | 'needsInternet' | 'failed'

export interface WifiActions {
  /** Gives the hub a network, or takes it away with a blank name. The hub has still to join it. */
  setLockWifi(
    moduleId: string,
    ssid: string,
    password: string,
    options?: {
      /** As the hub last told it. */
      net?: NetState
      feedback?: UnlockOptions['feedback']
    },
  ): Promise<LockWifiResult>
  /** Gives the hub the password of its own connection to the server. */
  sendBrokerPassword(moduleId: string): Promise<'sent' | 'needsInternet' | 'failed'>
  /** Keeps the name of the network that the hub has joined; without one it is forgotten. */
  rememberLockWifi(moduleId: string, ssid?: string): void
}

const later = () => {
  throw new Error('No hub can be given a network yet')
}

export const wifi: Slice<object, WifiActions> = {
  initial: {},
  actions: () => ({ setLockWifi: later, sendBrokerPassword: later, rememberLockWifi: later }),
}
