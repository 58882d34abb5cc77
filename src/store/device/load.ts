import type { Invite } from '@/model/records/invite'
import type { Module } from '@/model/records/module'
import type { Person } from '@/model/records/person'
import type { Slice } from './slice'

export interface LoadState {
  /** In the server's order. */
  modules: Module[]
  /** Everybody with access to one of the hubs, the user first. */
  users: Person[]
  invites: Invite[]
  /** A full load runs. */
  loading: boolean
  /** Hubs and access are being fetched: unlocks over Bluetooth wait for them. */
  accessRefreshing: boolean
  /** Pulled down by a person. */
  refreshing: boolean
  /** Why the last full load failed. */
  error: string | null
}

export interface LoadActions {
  fetchAll(): Promise<void>
  /** After the server agreed to a change: a load that began before it would bring the old state back. */
  reloadAfterChange(options?: { refetch?: boolean }): Promise<void>
  refresh(): Promise<void>
  refreshHeartbeats(): Promise<void>
}

/** The hubs, their people and invitations, as the server tells them. */
export const load: Slice<LoadState, LoadActions> = {
  initial: {
    modules: [],
    users: [],
    invites: [],
    loading: false,
    accessRefreshing: false,
    refreshing: false,
    error: null,
  },
  actions: () => ({
    fetchAll: async () => {},
    reloadAfterChange: async () => {},
    refresh: async () => {},
    refreshHeartbeats: async () => {},
  }),
}
