import type { ActivityActor, ActivityRow } from '@/model/activity/activity'
import type { Slice } from './slice'

/** The pages of one door's history. */
export interface EndpointHistory {
  key: string | null
  rows: ActivityRow[]
  page: number
  more: boolean
  loading: boolean
  loadingMore: boolean
  refreshing: boolean
}

export interface ActivityState {
  /** Newest first. */
  activity: ActivityRow[]
  /** The last page of the hubs' feeds in `activity`; 0 for the rows that the phone remembered. */
  activityPage: number
  activityMore: boolean
  activityLoadingMore: boolean
  /** The feed can be shown: a load has ended, or the phone remembered one. */
  activitySettled: boolean
  /** Names for the rows that the phone remembered. */
  activityActors: ActivityActor[]
  /** The account's own feed, over all houses. */
  myEvents: ActivityRow[]
  endpointActivity: EndpointHistory
}

export interface ActivityActions {
  loadMoreActivity(): Promise<void>
  loadEndpointActivity(endpointKey: string, options?: { reset?: boolean }): Promise<void>
}

export const activity: Slice<ActivityState, ActivityActions> = {
  initial: {
    activity: [],
    activityPage: 1,
    activityMore: true,
    activityLoadingMore: false,
    activitySettled: false,
    activityActors: [],
    myEvents: [],
    endpointActivity: {
      key: null,
      rows: [],
      page: 1,
      more: true,
      loading: false,
      loadingMore: false,
      refreshing: false,
    },
  },
  actions: () => ({
    loadMoreActivity: async () => {},
    loadEndpointActivity: async () => {},
  }),
}
