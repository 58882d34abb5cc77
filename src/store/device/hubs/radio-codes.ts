import { readInfo } from '@/ble/warm/warm-up'
import { devicesAPI } from '@/core/api/devices'
import type { RadioCode } from '@/core/api/hubs'
import { installerAPI } from '@/core/api/installer'
import { hasNoResponse, isTokenRefusal } from '@/core/keys/installer-unlock'
import { currentSession } from '@/core/session/auth-store'
import { serverNowMs } from '@/core/session/server-clock'
import { persistStorage } from '@/core/session/sign-in-storage'
import { deadlineIn } from '@/lib/deadline'
import { savedRecord } from '@/lib/saved-record'
import type { RadioCodeResult } from '@/model/doors/radio-form'
import { hubKey, type Module } from '@/model/records/module'
import { buildRfSetCmd, RF_DEFAULT_T_US } from '@/protocol/commands'
import { parseInfoRadioButtons } from '@/protocol/info-text'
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

interface UnsavedCode extends RadioCode {
  deviceId: number
}

/** Codes that hubs have and the server lacks. They open gates, so the phone protects them. */
const unsaved = savedRecord(
  'unsaved-radio-codes',
  stored => (Array.isArray(stored) ? (stored as UnsavedCode[]) : undefined),
  persistStorage,
)

/** `code` is what the server lacks for a button; nothing once it has all. */
function noteUnsaved(deviceId: number, button: number, code?: RadioCode) {
  const isOther = (saved: UnsavedCode) => saved.deviceId !== deviceId || saved.button !== button
  const left = code ? [{ ...code, deviceId }] : []
  unsaved.update((before = []) => [...before.filter(isOther), ...left]).catch(() => {})
}

/** What a hub's buttons send: the server's codes, and newer ones that it didn't get. */
export async function radioCodesOf(deviceId: number): Promise<Partial<Record<number, RadioCode>>> {
  const { data } = await devicesAPI.radioCodes(deviceId)
  const own = (await unsaved.read().catch(() => undefined)) ?? []
  const codes = [...(data.codes ?? []), ...own.filter(code => code.deviceId === deviceId)]
  codes.sort((a, b) => Date.parse(a.updated_at) - Date.parse(b.updated_at))
  return Object.fromEntries(codes.map(code => [code.button, code]))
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
      const infoBefore = get().deviceInfoRaw[hubKey(module)]
      const outcome = await get()._bleUnlock(moduleId, {
        kind: 'config',
        cmd,
        feedback: 'inline',
        authorize: isStill,
      })
      const isTaken =
        outcome === 'outcome-unknown'
          ? await showsChange(module, button, Boolean(code), infoBefore)
          : outcome === 'accepted'
      if (!isTaken || !isStill()) return 'failed'

      const { deviceId } = module
      // Its time is the hub's: while the server is slow, somebody else may set a newer code.
      const updated_at = new Date(serverNowMs()).toISOString()
      const record = code ? { button, code: plainCode(code), t, updated_at } : undefined
      const result = await backUp(isStill, () =>
        record
          ? devicesAPI.setRadioCode(deviceId, button, record.code, t, installerToken)
          : devicesAPI.removeRadioCode(deviceId, button, installerToken),
      )
      if (isStill()) noteUnsaved(deviceId, button, result === 'sent' ? undefined : record)
      return result
    },
  }),
  forget: () => void unsaved.clear().catch(() => {}),
}

function whyNotVerified(failure: unknown): RadioCodeResult {
  if (isTokenRefusal(failure)) return 'needs-pin'
  return hasNoResponse(failure) ? 'offline' : 'server-error'
}

/** The hub's answer is lost. It tells which buttons send a code, but not which one: another code than before doesn't show. */
async function showsChange({ canonicalId }: Module, button: number, isSet: boolean, infoBefore?: string) {
  const info = await readInfo(canonicalId, { insists: true })
  const sends = (text: string) => (parseInfoRadioButtons(text) & (1 << (button - 1))) !== 0
  if (info === undefined || sends(info) !== isSet) return false
  return !isSet || (infoBefore !== undefined && !sends(infoBefore))
}

const SECOND_TRY_MS = 5000

/** Gives the server the hub's new state. A late second try would undo what somebody else has set since. */
async function backUp(isStill: () => boolean, send: () => Promise<unknown>): Promise<RadioCodeResult> {
  const isLate = deadlineIn(SECOND_TRY_MS)
  const attempt = () =>
    send().then(
      () => 'sent' as const,
      failure => (isTokenRefusal(failure) ? 'pin-expired' : 'lock-only'),
    )
  const result = await attempt()
  return result === 'lock-only' && isStill() && !isLate() ? attempt() : result
}

const plainCode = (code: string) => code.trim().replace(/^0x/i, '').toLowerCase()
