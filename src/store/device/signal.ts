import type { RssiSamples } from '@/model/doors/reachability'
import type { Slice } from './slice'

export interface SignalState {
  bleRssi: RssiSamples
}

export interface SignalActions {
  setBleRssi(moduleId: string, rssi: number): void
}

/** How strongly the phone hears each hub. */
export const signal: Slice<SignalState, SignalActions> = {
  initial: { bleRssi: {} },
  actions: () => ({
    setBleRssi: () => {},
  }),
}
