/*
 * Picks the rows of the activity feed that belong to a house or a door, and lays them out as one
 * flat list with titles. Both filters rely on `showable` and keep the order of the feed;
 * `withTitles` then puts today's rows before the others.
 */
import type { ActivityRow } from '@/model/activity/activity'
import { activityMatchesEndpoint, isShowableDoorRow } from '@/model/activity/activity-feed'
import { type HubKey, hubKey, type Module } from '@/model/records/module'

interface Feed {
  rows: ActivityRow[]
  modules: Module[]
  /** Hubs with a sensor, which makes the closing of their doors news. */
  withSensor: HubKey[]
}

function showable({ modules, withSensor }: Feed) {
  const byId = new Map(modules.map(module => [module.id, module]))
  return (row: ActivityRow) => {
    const module = byId.get(row.moduleId)
    // A row whose hub isn't known counts as having no sensor.
    return isShowableDoorRow(row, module, module !== undefined && withSensor.includes(hubKey(module)))
  }
}

/** What happened in a house and at its hubs; without a house, what belongs to none. */
export function rowsOfHouse(feed: Feed, houseId: number | undefined, houseModules: Module[]): ActivityRow[] {
  const hubs = new Set(houseModules.map(({ id }) => id))
  const isShowable = showable(feed)
  // Either link is enough: a hub's row may lack a `houseId`, and a member's row has no hub.
  return feed.rows.filter(row => (hubs.has(row.moduleId) || row.houseId === houseId) && isShowable(row))
}

export function rowsOfDoor(feed: Feed, doorKey: string): ActivityRow[] {
  // If no hub has the door, `module?.id` is undefined, no row matches and the list is empty.
  const module = feed.modules.find(({ endpoints }) => endpoints.some(({ id }) => id === doorKey))
  const isShowable = showable(feed)
  return feed.rows.filter(
    row => row.moduleId === module?.id && isShowable(row) && activityMatchesEndpoint(row, module, doorKey),
  )
}

export type ListItem =
  | { id: string; title: 'activity.today' | 'activity.earlier' }
  | { id: string; row: ActivityRow; isFirst: boolean; isLast: boolean }

/** The rows under their titles. `isToday` judges a row's time. */
export function withTitles(rows: ActivityRow[], isToday: (row: ActivityRow) => boolean): ListItem[] {
  // A row alone in its group is both first and last.
  const group = (title: 'activity.today' | 'activity.earlier', members: ActivityRow[]): ListItem[] =>
    members.length === 0
      ? []
      : [
          { id: title, title },
          ...members.map((row, i) => ({
            id: row.id,
            row,
            isFirst: i === 0,
            isLast: i === members.length - 1,
          })),
        ]
  // `isToday` is asked twice for each row and must answer alike, or a row would be lost or appear
  // twice.
  return [
    ...group('activity.today', rows.filter(isToday)),
    ...group(
      'activity.earlier',
      rows.filter(row => !isToday(row)),
    ),
  ]
}
