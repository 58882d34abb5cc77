import type { BlePhase } from '@/ble/connect/connections'
import { currentSession } from '@/core/session/auth-store'
import type { DeviceStoreApi } from '../base/slice'
import { loadEnds } from '../load/load'

/** Hubs with any command under way. Write it together with what it is made of. */
export function deriveBusyModuleIds(
  bleStatus: Record<string, unknown>,
  remoteBusy: Record<string, string | boolean>,
): ReadonlySet<string> {
  const overBle = Object.keys(bleStatus).map(key => key.split(':', 1)[0]!)
  const overServer = Object.keys(remoteBusy).filter(moduleId => remoteBusy[moduleId] !== false)
  return new Set([...overBle, ...overServer])
}

/** Shows at a door's control how far a command has come. */
export function setPhase({ getState, setState }: DeviceStoreApi, key: string, phase: BlePhase | undefined) {
  const { bleStatus: before, remoteBusy } = getState()
  if (before[key] === phase) return
  const { [key]: _last, ...others } = before
  const bleStatus = phase ? { ...others, [key]: phase } : others
  setState({ bleStatus, busyModuleIds: deriveBusyModuleIds(bleStatus, remoteBusy) })
}

/** Shows that the door's control has done its work. */
export function noteActuated({ setState }: DeviceStoreApi, key: string, lock?: boolean): void {
  const mark = lock ? { at: Date.now(), lock } : { at: Date.now() }
  setState(({ actuatedAt }) => ({ actuatedAt: { ...actuatedAt, [key]: mark } }))
}

/** Shows the command while it waits for the server. With bad reception that takes seconds. */
export async function showWaiting<T>(store: DeviceStoreApi, key: string, answer: Promise<T>): Promise<T> {
  const session = currentSession()
  setPhase(store, key, 'connecting')
  try {
    return await answer
  } finally {
    if (session === currentSession()) setPhase(store, key, undefined)
  }
}

/** Waits for a load that runs; false when it takes too long. */
export const loadSettles = async (store: DeviceStoreApi, key: string) =>
  !store.getState().accessRefreshing || showWaiting(store, key, loadEnds(store))
