import { askInLine } from '@/core/api/ask-in-line'
import { devicesAPI } from '@/core/api/devices'
import { housesAPI } from '@/core/api/houses'
import { listOf } from '@/core/api/list-of'
import { currentSession, useAuthStore } from '@/core/session/auth-store'
import { newestOf } from '@/lib/newest'
import { parseTime } from '@/lib/time'
import type { ActivityRow, EventRecord } from '@/model/activity/activity'
import { eventToActivity } from '@/model/activity/activity-events'
import { mergeActivity } from '@/model/activity/activity-feed'
import type { Module } from '@/model/records/module'
import type { Person } from '@/model/records/person'
import type { DeviceStoreApi } from '../base/slice'

/** A page of a hub's log, or of one of its doors. */
export async function fetchEventPage(
  moduleId: string,
  people: Person[],
  page?: number,
  endpointId?: number,
): Promise<{ rows: ActivityRow[]; more: boolean }> {
  const answer = await devicesAPI.getEvents(Number(moduleId), page, endpointId)
  return {
    rows: rowsOf(listOf(answer), people, () => moduleId),
    more: 'next' in answer.data && Boolean(answer.data.next),
  }
}

/** What happened in a house beside its hubs. */
export const fetchHouseRows = async (houseId: number, people: Person[]) =>
  rowsOf(listOf(await housesAPI.getEvents(houseId)), people, () => '')

/** What concerns the signed-in user, in whatever house. */
export const fetchMyRows = async (people: Person[]) =>
  rowsOf(listOf(await devicesAPI.getMyEvents()), people, ({ device }) => String(device ?? ''))

function rowsOf(events: EventRecord[], people: Person[], moduleIdOf: (event: EventRecord) => string) {
  const now = Date.now()
  return events.map(event => eventToActivity(event, moduleIdOf(event), people, now))
}

interface FeedRequest {
  module: Module
  page: number
}

/** Asks each hub for a page of its feed. Answers have no `rows` where a hub has none. */
export const askFeeds = (requests: FeedRequest[], people: Person[], isWanted?: () => boolean) =>
  Promise.all(
    requests.map(async ({ module, page }) => {
      const answer = await askInLine(() => fetchEventPage(module.id, people, page), isWanted)
      return { module, page, ...answer }
    }),
  )

export type FeedAnswers = Awaited<ReturnType<typeof askFeeds>>

/** The page with which each hub's feed goes on, and the time that it reaches back to; undefined after the last one. */
const nextPages = new Map<string, { page: number; toldSince: number } | undefined>()

/** What to ask for the next pages. */
export const nextFeedRequests = (modules: Module[]): FeedRequest[] =>
  modules.flatMap(module => {
    const next = nextPages.has(module.id) ? nextPages.get(module.id) : { page: 1 }
    return next ? { module, page: next.page } : []
  })

/** Whether the hub's rows reach back to its first day: until then a door that they don't name may have been opened before. */
export const isWholeFeed = (hubId: string) => nextPages.has(hubId) && !nextPages.get(hubId)

export function noteFeedPages(answers: FeedAnswers): void {
  for (const { module, page, rows, more } of answers) {
    if (!rows) continue
    const toldSince = Math.min(...rows.map(timeOf))
    nextPages.set(module.id, more ? { page: page + 1, toldSince } : undefined)
  }
}

/** Rows that fill a screen. A list that doesn't scroll asks for no more. */
const SCREENFUL = 12

/**
 * The rows, newest first, for as long as each of these hubs has told all that it knows. Further down, doors that are
 * used a lot would look as if nobody had opened them.
 */
export function withoutGaps(rows: ActivityRow[], hubs: Module[]): ActivityRow[] {
  const since = Math.max(...hubs.map(({ id }) => nextPages.get(id)?.toldSince ?? Number.NEGATIVE_INFINITY))
  return rows.filter((row, i) => i < SCREENFUL || timeOf(row) >= since)
}

/**
 * Begins the feeds with their new first pages, and answers what stays of the rows that were shown: those of hubs that
 * didn't answer, and older ones where the new page joins them. Somebody may be reading there, unless the list was pulled
 * down: then it starts anew, for what phones have told late stands among the older ones.
 */
export function beginFeeds(answers: FeedAnswers, shown: ActivityRow[], isPulled: boolean): ActivityRow[] {
  return answers.flatMap(answer => {
    const known = shown.filter(({ moduleId }) => moduleId === answer.module.id)
    if (!answer.rows) return known
    const ids = new Set(answer.rows.map(({ id }) => id))
    const joins = !isPulled && answer.more && known.some(({ id }) => ids.has(id))
    if (!joins || !nextPages.has(answer.module.id)) noteFeedPages([answer])
    const oldest = Math.min(...answer.rows.map(timeOf))
    return joins ? known.filter(row => timeOf(row) <= oldest) : []
  })
}

const timeOf = ({ at, minsAgo }: ActivityRow) => parseTime(at) ?? -minsAgo

/** Only the newest request decides how the feed goes on. */
export const beginFeedRequest = newestOf()

export function forgetFeeds(): void {
  beginFeedRequest()
  nextPages.clear()
}

/** Adds the events of a house to the feed, for one that was just chosen. */
export async function loadHouseEvents(
  { getState, setState }: DeviceStoreApi,
  houseId: number,
): Promise<void> {
  if (!useAuthStore.getState().user) return
  const session = currentSession()
  const rows = await fetchHouseRows(houseId, getState().users).catch(() => [])
  if (rows.length > 0 && session === currentSession())
    setState(({ activity }) => ({ activity: mergeActivity([...activity, ...rows]) }))
}
