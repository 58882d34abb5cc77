import { MINUTE_MS } from '@/lib/time'
import type { RssiSamples } from '@/model/doors/reachability'
import type { DeviceStoreApi, Slice } from '../base/slice'

export interface SignalState {
  bleRssi: RssiSamples
}

export interface SignalActions {
  /** Takes as many readings as a scan brings; the state gets few of them. */
  setBleRssi(moduleId: string, rssi: number): void
}

/** Readings are gathered for so long. */
export const RSSI_FLUSH_MS = 250
/** A signal always wavers. */
const NOTABLE_DB = 3
const NOTABLE_AFTER_MS = 500
/** Most pages listen for no hub. Whoever was beside one so short a time ago mostly still is. */
const LATELY_MS = 5 * MINUTE_MS

let waiting: RssiSamples = {}
let flushTimer: ReturnType<typeof setTimeout> | undefined

function stopFlush() {
  clearTimeout(flushTimer)
  flushTimer = undefined
}

/** Whether the hub is worth a try without looking for it first. */
export function isHeardLately({ getState }: DeviceStoreApi, moduleId: string): boolean {
  const heard = getState().bleRssi[moduleId]
  return heard !== undefined && Math.abs(Date.now() - heard.at) < LATELY_MS
}

/** How strongly the phone hears each hub. */
export const signal: Slice<SignalState, SignalActions> = {
  initial: { bleRssi: {} },
  actions: (set, get) => {
    function flush() {
      stopFlush()
      const samples = waiting
      waiting = {}
      set(({ bleRssi }) => ({ bleRssi: { ...bleRssi, ...samples } }))
    }
    return {
      setBleRssi(moduleId, rssi) {
        const at = Date.now()
        const shown = get().bleRssi[moduleId]
        const last = waiting[moduleId] ?? shown
        const isNotable =
          !last || Math.abs(rssi - last.rssi) >= NOTABLE_DB || Math.abs(at - last.at) >= NOTABLE_AFTER_MS
        if (!isNotable) return
        waiting[moduleId] = { rssi, at }
        // A hub that was just found shows at once.
        if (shown) flushTimer ??= setTimeout(flush, RSSI_FLUSH_MS)
        else flush()
      },
    }
  },
  forget() {
    stopFlush()
    waiting = {}
  },
}
