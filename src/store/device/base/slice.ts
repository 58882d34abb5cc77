import type { StateCreator, StoreApi } from 'zustand'
import type { DeviceStore } from '../../device-store'

/** One capability of the device store: its part of the state, its actions, and what it keeps beside the state. */
export interface Slice<State, Actions> {
  /** The state at start and after a sign-out. */
  initial: State
  /** They reach the other slices through the store, so that no slice imports another's actions. */
  actions: StateCreator<DeviceStore, [], [], Actions>
  /** Empties what the slice keeps beside the state for an account: timers, counters, requests under way. */
  forget?(): void
}

/** For functions beside the actions that read and write the store. */
export type DeviceStoreApi = Pick<StoreApi<DeviceStore>, 'getState' | 'setState' | 'subscribe'>
