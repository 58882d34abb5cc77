import { devicesAPI } from '@/core/api/devices'
import { currentSession } from '@/core/session/auth-store'
import { serverNowMs } from '@/core/session/server-clock'
import { useLangStore } from '@/i18n/language'
import { tr } from '@/i18n/lookup'
import { errorBodyOf, httpStatusOf } from '@/lib/http-failure'
import { isRecord } from '@/lib/is-record'
import { isSameHours } from '@/model/access-hours/links'
import { hoursErrorText } from '@/model/access-hours/texts'
import type { HoursRange } from '@/model/access-hours/types'
import { toServerDoor } from '@/model/door-state/door-observation'
import type { DoorStateRecord } from '@/model/records/device-record'
import { hubKey, type Module } from '@/model/records/module'
import { generation } from '../base/generation'
import { moduleOf } from '../base/modules'
import { orSeen } from '../base/send'
import { doorRecordNow } from '../base/server-now'
import type { DeviceStoreApi, Slice } from '../base/slice'

export interface ArmingActions {
  /** Nothing on success, else why not: "failed" or the server's words. */
  setDoorArmed(moduleId: string, armed: boolean): Promise<string | undefined>
  /** Nothing on success, else the text to show. */
  setDoorArmHours(moduleId: string, hours: HoursRange[]): Promise<string | undefined>
}

/** The alarm of a door: whether it is on, and when it is on by itself. */
export const arming: Slice<object, ArmingActions> = {
  initial: {},

  actions: (_set, _get, store) => ({
    async setDoorArmed(moduleId, armed) {
      const module = moduleOf(store, moduleId)
      if (!module) return 'failed'
      try {
        const request = devicesAPI.armDoor(module.deviceId, armed)
        await takeAnswer(store, module, request, door => door?.armed === armed)
        return undefined
      } catch (error) {
        const body = errorBodyOf(error)
        const detail = httpStatusOf(error) === 409 && isRecord(body) ? body.detail : undefined
        return typeof detail === 'string' ? detail : 'failed'
      }
    },

    async setDoorArmHours(moduleId, hours) {
      const module = moduleOf(store, moduleId)
      if (!module) return tr('arm.hours.saveFailed')
      try {
        const request = devicesAPI.setDoorArmHours(module.deviceId, hours)
        await takeAnswer(store, module, request, door => isSameHours(door?.arm_hours ?? [], hours))
        return undefined
      } catch (error) {
        return hoursErrorText(error, useLangStore.getState().lang) ?? tr('arm.hours.saveFailed')
      }
    },
  }),
}

type Answer = { door?: DoorStateRecord } | DoorStateRecord

async function takeAnswer(
  store: DeviceStoreApi,
  module: Module,
  request: Promise<{ data: Answer }>,
  isDone: (door: DoorStateRecord | undefined) => boolean,
) {
  const session = currentSession()
  const answer = await orSeen(request, () => doorRecordNow(module.deviceId), isDone)
  if (session === currentSession()) showDoor(store, module, 'held' in answer ? answer.held : answer.data)
}

/**
 * The server mostly answers with the door as it stands now, else the next poll brings it. A poll from before would
 * switch the alarm back for a moment.
 */
function showDoor({ setState }: DeviceStoreApi, module: Module, answer: Answer | undefined) {
  // An empty answer arrives as ''.
  const door = answer && ('door' in answer ? answer.door : 'state' in answer ? answer : undefined)
  if (!door) return
  generation.doors++
  const hub = hubKey(module)
  setState(({ serverDoor }) => ({
    serverDoor: { ...serverDoor, [hub]: toServerDoor(door, Date.now(), serverDoor[hub], serverNowMs()) },
  }))
}
