import type { RssiSamples } from '@/model/doors/reachability'
import type { Slice } from '../base/slice'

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

let waiting: RssiSamples = {}
let flushTimer: ReturnType<typeof setTimeout> | undefined

function stopFlush() {
  clearTimeout(flushTimer)
  flushTimer = undefined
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
