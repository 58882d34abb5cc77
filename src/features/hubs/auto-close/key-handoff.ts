import { keypadBleErrorKey } from '@/ble/keypads/error-key'
import { pushLockAllowlist } from '@/ble/keypads/hub-update'
import { currentSession } from '@/core/session/auth-store'
import type { TextKey } from '@/i18n/dictionaries/dictionary'
import { pause } from '@/lib/pause'
import { type AutoCloseDoor, needsKeyHandoff } from '@/model/doors/auto-close-rules'
import { useStore } from '@/store/device-store'

/** How the hub of a gate gets the key with which the server closes it. */
export type Handoff =
  | { state: 'idle' | 'working' | 'done' | 'out_of_range' }
  | {
      state: 'failed'
      /** What a person can do about it. */
      error?: TextKey
    }

const LOADS = 3
const LOAD_PAUSE_MS = 1500

/** Failures with a cure of their own. For the others it helps to try again. */
const CURABLE: TextKey[] = [
  'keypad.err.btOff',
  'unlock.err.btPermission',
  'keypad.err.location',
  'keypad.err.network',
]

/** The gate as the store has it now, or as it last was. */
export function currentDoor(door: AutoCloseDoor, modules = useStore.getState().modules): AutoCloseDoor {
  const module = modules.find(({ id }) => id === door.module.id)
  const endpoint = module?.endpoints.find(({ id }) => id === door.endpoint.id)
  return module && endpoint ? { module, endpoint } : door
}

/** Brings the gate's hub the key, and waits a little until the server has heard of it. Never rejects. */
export async function giveKey(door: AutoCloseDoor): Promise<Handoff> {
  const { deviceId, canonicalId } = door.module
  const session = currentSession()
  try {
    if (!(await pushLockAllowlist(deviceId, canonicalId))) return { state: 'failed' }
  } catch (failure) {
    const error = keypadBleErrorKey(failure, 'lock')
    if (error === 'keypad.err.lockUnreachable') return { state: 'out_of_range' }
    return { state: 'failed', ...(CURABLE.includes(error) && { error }) }
  }
  for (let load = 1; session === currentSession(); load++) {
    await useStore.getState().reloadAfterChange()
    if (load === LOADS || !needsKeyHandoff(currentDoor(door).endpoint)) break
    await pause(LOAD_PAUSE_MS)
  }
  return { state: 'done' }
}
