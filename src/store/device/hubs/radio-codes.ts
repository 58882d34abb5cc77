import { devicesAPI } from '@/core/api/devices'
import { installerAPI } from '@/core/api/installer'
import { hasNoResponse, isTokenRefusal } from '@/core/keys/installer-unlock'
import { currentSession } from '@/core/session/auth-store'
import type { RadioCodeResult } from '@/model/doors/radio-form'
import { buildRfSetCmd, RF_DEFAULT_T_US } from '@/protocol/commands'
import { moduleOf } from '../base/modules'
import type { Slice } from '../base/slice'

interface RadioCodeEdit {
  /** 1 to 4. */
  button: number
  /** As typed, in hexadecimal digits; without one the hub forgets the button's. */
  code?: string
  /** Bit period in µs. */
  t?: number
  /** Shows the server that an installer is at work. */
  installerToken?: string
}

export interface RadioCodeActions {
  /** Has the hub send a radio code for one of its remote buttons, and the server keep it for the next phone. */
  setLockRadioCode(moduleId: string, edit: RadioCodeEdit): Promise<RadioCodeResult>
}

export const radioCodes: Slice<object, RadioCodeActions> = {
  initial: {},
  actions: (_set, get, store) => ({
    async setLockRadioCode(moduleId, { button, code, t = RF_DEFAULT_T_US, installerToken }) {
      const module = moduleOf(store, moduleId)
      if (!module) return 'failed'
      if (!installerToken) return 'needs-pin'
      let cmd: Uint8Array
      try {
        cmd = buildRfSetCmd(button, code, t)
      } catch {
        return 'invalid'
      }

      const session = currentSession()
      const isStill = () => session === currentSession()
      const refusal = await installerAPI.verify(installerToken).then(() => undefined, whyNotVerified)
      if (refusal) return refusal
      const outcome = await get()._bleUnlock(moduleId, {
        kind: 'config',
        cmd,
        feedback: 'inline',
        authorize: isStill,
      })
      if (outcome !== 'accepted' || !isStill()) return 'failed'
      const { deviceId } = module
      const backup = code
        ? devicesAPI.setRadioCode(deviceId, button, plainCode(code), t, installerToken)
        : devicesAPI.removeRadioCode(deviceId, button, installerToken)
      return backup.then(
        () => 'sent',
        failure => (isTokenRefusal(failure) ? 'pin-expired' : 'lock-only'),
      )
    },
  }),
}

function whyNotVerified(failure: unknown): RadioCodeResult {
  if (isTokenRefusal(failure)) return 'needs-pin'
  return hasNoResponse(failure) ? 'offline' : 'server-error'
}

const plainCode = (code: string) => code.trim().replace(/^0x/i, '').toLowerCase()
