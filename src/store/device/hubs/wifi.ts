import { readInfo } from '@/ble/warm/warm-up'
import { devicesAPI } from '@/core/api/devices'
import { currentSession } from '@/core/session/auth-store'
import { tr } from '@/i18n/lookup'
import { deadlineIn } from '@/lib/deadline'
import { pause } from '@/lib/pause'
import { type HubKey, hubKey, type Module } from '@/model/records/module'
import { buildBrokerCmd, buildWifiCmd } from '@/protocol/commands'
import { NET_CONNECTED, NET_NONE, type NetState, parseInfoNet } from '@/protocol/info-text'
import { moduleOf } from '../base/modules'
import type { DeviceStoreApi, Slice } from '../base/slice'
import type { UnlockOptions, UnlockOutcome } from '../base/unlock-types'
import { noteNoNetwork, savedWifiSsids } from './hub-info'

/**
 * "unclear": the hub's answer is lost; what it tells of its Wi-Fi shows whether it joins. "forgot": it has no network any
 * more. "invalid": a toast has told what is too long.
 */
export type LockWifiResult = 'sent' | 'unclear' | 'forgot' | 'invalid' | 'needsInternet' | 'failed'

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

/** For so long after its new password a hub may refuse a network. */
export const BROKER_SETTLE_MS = 5000

/** The network through which a hub reaches the server. Passwords stand in the commands only. */
export const wifi: Slice<object, WifiActions> = {
  initial: {},

  actions: (_set, get, store) => ({
    async setLockWifi(moduleId, ssid, password, { net, feedback } = {}) {
      const module = moduleOf(store, moduleId)
      if (!module) return 'failed'
      const isNamed = ssid.trim() !== ''
      const cmd = commandOf(() => buildWifiCmd(isNamed ? ssid : '', password))
      if (!cmd) {
        get().showToast(tr('wifi.tooLong'))
        return 'invalid'
      }
      const session = currentSession()
      const send = (shown: UnlockOptions['feedback']) =>
        get()._bleUnlock(moduleId, {
          kind: 'config',
          cmd,
          feedback: shown,
          quietUnknown: true,
          authorize: during(session),
        })
      if (!isNamed) {
        const outcome = await send(feedback)
        const isUnclear = outcome === 'outcome-unknown'
        const hasLeft = isUnclear ? await hasNoNetwork(module) : outcome === 'accepted'
        if (session !== currentSession()) return 'failed'
        if (hasLeft) {
          forgetNetwork(store, module)
          get().showToast(tr('wifi.cleared'))
          return 'forgot'
        }
        if (isUnclear && feedback !== 'inline') get().showUnlockError(tr('unlock.err.outOfRange'))
        return 'failed'
      }

      if (net !== NET_CONNECTED) {
        const broker = await get().sendBrokerPassword(moduleId)
        if (broker !== 'sent') return broker
        const settles = pause(BROKER_SETTLE_MS)
        const result = joinResult(await send('inline'))
        if (result !== 'failed') return result
        const isLate = deadlineIn(2 * BROKER_SETTLE_MS)
        await settles
        // The phone has slept: whoever wanted this may be elsewhere.
        if (isLate()) return 'failed'
      }
      const result = joinResult(await send(feedback))
      return session === currentSession() ? result : 'failed'
    },

    async sendBrokerPassword(moduleId) {
      const module = moduleOf(store, moduleId)
      if (!module) return 'failed'
      const session = currentSession()
      const answer = await devicesAPI.provisionBroker(module.deviceId).catch(() => undefined)
      if (typeof answer?.data?.password !== 'string') return 'needsInternet'
      const { password } = answer.data
      const cmd = commandOf(() => buildBrokerCmd(password))
      if (!cmd) return 'failed'
      const outcome = await get()._bleUnlock(moduleId, {
        kind: 'config',
        cmd,
        authorize: during(session),
      })
      return outcome === 'accepted' ? 'sent' : 'failed'
    },

    rememberLockWifi(moduleId, ssid) {
      const module = moduleOf(store, moduleId)
      if (module) noteWifiSsid(store, hubKey(module), ssid)
    },
  }),
}

const during = (session: number) => () => session === currentSession()

function joinResult(outcome: UnlockOutcome): LockWifiResult {
  if (outcome === 'accepted') return 'sent'
  return outcome === 'outcome-unknown' ? 'unclear' : 'failed'
}

/** Asks the hub itself. */
async function hasNoNetwork({ canonicalId }: Module): Promise<boolean> {
  const info = await readInfo(canonicalId, { insists: true })
  return info !== undefined && parseInfoNet(info) === NET_NONE
}

/** None where a text is too long for it. */
function commandOf(build: () => Uint8Array): Uint8Array | undefined {
  try {
    return build()
  } catch {
    return undefined
  }
}

/** The hub has agreed to leave its network. */
export function forgetNetwork(store: DeviceStoreApi, module: Module): void {
  noteNoNetwork(store, hubKey(module))
  noteWifiSsid(store, hubKey(module))
}

/** Also for a hub that the app no longer lists. */
export function noteWifiSsid({ getState, setState }: DeviceStoreApi, hub: HubKey, ssid?: string): void {
  const { [hub]: _before, ...others } = getState().deviceWifiSsid
  const deviceWifiSsid = ssid ? { ...others, [hub]: ssid } : others
  setState({ deviceWifiSsid })
  savedWifiSsids.write(deviceWifiSsid).catch(() => {})
}
