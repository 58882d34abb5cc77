import { currentSession } from '@/core/session/auth-store'
import { serverNowMs } from '@/core/session/server-clock'
import { activityCache } from '@/core/session/sign-in-storage'
import { newestOf } from '@/lib/newest'
import type { ActivityActor, ActivityRow } from '@/model/activity/activity'
import { mergeActivity } from '@/model/activity/activity-feed'
import type { Module } from '@/model/records/module'
import type { DeviceStoreApi, Slice } from '../base/slice'
import {
  askFeeds,
  beginFeedRequest,
  fetchEventPage,
  forgetFeeds,
  nextFeedRequests,
  noteFeedPages,
} from './feeds'

/** The pages of one door's history. */
export interface EndpointHistory {
  key: string | null
  rows: ActivityRow[]
  page: number
  more: boolean
  loading: boolean
  loadingMore: boolean
  refreshing: boolean
  /** The last request got no answer. */
  failed: boolean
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

/** Whether the server was asked in vain. Nothing where it has answered, or where nobody had to ask it. */
type PageEnd = 'failed' | undefined

export interface ActivityActions {
  /**
   * Ends at once while a page is on its way, also one that a list has asked for: `while (activityMore)` around it would
   * keep the app from ever getting that page.
   */
  loadMoreActivity(): Promise<PageEnd>
  loadEndpointActivity(endpointKey: string, options?: { reset?: boolean }): Promise<PageEnd>
}

const IDLE = { loading: false, loadingMore: false, refreshing: false, failed: false }
/** What the list shows while a page is on its way: the first of a door, that one anew, or a further one. */
const WAITING = { first: 'loading', anew: 'refreshing', more: 'loadingMore' } as const
const NO_HISTORY: EndpointHistory = { key: null, rows: [], page: 1, more: true, ...IDLE }

const beginHistory = newestOf()

/** What happened, page by page. */
export const activity: Slice<ActivityState, ActivityActions> = {
  initial: {
    activity: [],
    activityPage: 1,
    activityMore: true,
    activityLoadingMore: false,
    activitySettled: false,
    activityActors: [],
    myEvents: [],
    endpointActivity: NO_HISTORY,
  },

  actions: (set, get) => ({
    async loadMoreActivity() {
      const { activitySettled, activityLoadingMore, activityMore, modules, users } = get()
      // The first load brings the first pages.
      if (!activitySettled || activityLoadingMore || !activityMore || modules.length === 0) return
      const session = currentSession()
      const isNewest = beginFeedRequest()
      set({ activityLoadingMore: true })

      const isWanted = () => session === currentSession() && isNewest()
      const feeds = await askFeeds(nextFeedRequests(modules), users, isWanted)
      if (session !== currentSession()) return
      set({ activityLoadingMore: false })
      if (!isNewest()) return
      // Without any answer the same pages are asked for the next time.
      if (feeds.length > 0 && feeds.every(({ rows }) => !rows)) return 'failed'
      noteFeedPages(feeds)
      set(state => ({
        activity: mergeActivity([...state.activity, ...feeds.flatMap(({ rows = [] }) => rows)]),
        activityPage: state.activityPage + 1,
        activityMore: nextFeedRequests(state.modules).length > 0,
      }))
    },

    async loadEndpointActivity(key, { reset = false } = {}) {
      const { endpointActivity: before, modules, users } = get()
      const wanted = before.key !== key ? 'first' : reset ? 'anew' : 'more'
      const isBusy = before.loading || before.loadingMore || before.refreshing
      if (wanted === 'anew' && before.refreshing) return
      if (wanted === 'more' && (isBusy || !before.more)) return

      const [moduleId, endpointId = ''] = key.split(':')
      const module = modules.find(({ id }) => id === moduleId)
      // The server knows no history of a door that has no record.
      const hasHistory = /^\d+$/.test(endpointId)
      if (hasHistory && !module) return
      const isNewest = beginHistory()
      if (!module || !hasHistory) {
        set({ endpointActivity: { ...NO_HISTORY, key, more: false } })
        return
      }

      const shown = wanted === 'first' ? { ...NO_HISTORY, key } : before
      set({ endpointActivity: { ...shown, ...IDLE, [WAITING[wanted]]: true } })
      const page = wanted === 'more' ? before.page + 1 : 1
      const answer = await fetchEventPage(module.id, users, page, Number(endpointId)).catch(() => undefined)
      if (!isNewest()) return
      set(({ endpointActivity: now }) => {
        if (!answer)
          return { endpointActivity: { ...now, ...IDLE, failed: true, more: wanted !== 'first' && now.more } }
        const rows = mergeActivity(wanted === 'more' ? [...now.rows, ...answer.rows] : answer.rows)
        return { endpointActivity: { key, ...IDLE, rows, page, more: answer.more } }
      })
      return answer ? undefined : 'failed'
    },
  }),

  forget() {
    beginHistory()
    forgetFeeds()
    void activityCache.clear()
  },
}

let rowCounter = 0

/** Tells of an opening at once; the server's own row replaces it with the next load. */
export function addOpening(
  { setState }: DeviceStoreApi,
  { id: moduleId, canonicalId }: Module,
  opening: Pick<ActivityRow, 'userId' | 'action' | 'method' | 'target' | 'endpointId'>,
): void {
  const now = serverNowMs()
  const row: ActivityRow = {
    ...opening,
    id: `${opening.method}-${canonicalId}-${now}-${rowCounter++}`,
    moduleId,
    minsAgo: 0,
    at: new Date(now).toISOString(),
  }
  setState(({ activity, endpointActivity }) => {
    const isShown = endpointActivity.key === `${moduleId}:${opening.endpointId}`
    return {
      activity: mergeActivity([row, ...activity]),
      endpointActivity: isShown
        ? { ...endpointActivity, rows: mergeActivity([row, ...endpointActivity.rows]) }
        : endpointActivity,
    }
  })
}
