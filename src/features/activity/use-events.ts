import { useEffect } from 'react'
import { useShallow } from 'zustand/react/shallow'
import { useLoadTold } from '@/components/load/use-load-told'
import { useT } from '@/i18n/lookup'
import { modulesInHouse } from '@/model/records/house'
import type { HubKey } from '@/model/records/module'
import { withoutGaps } from '@/store/device/load/feeds'
import { useStore } from '@/store/device-store'
import { useHouseStore, useSelectedHouse } from '@/store/house-store'
import { isOnDay } from './event-line'
import { rowsOfDoor, rowsOfHouse, withTitles } from './shown-rows'

/** The events of the selected house or, given a door's key, those of that door. `today` is the time of its midnight. */
export function useEvents(doorKey: string | undefined, today: number) {
  const { t } = useT()
  const houses = useHouseStore(state => state.houses)
  const houseId = useSelectedHouse()?.id
  const modules = useStore(state => state.modules)
  const activity = useStore(state => state.activity)
  const isSettled = useStore(state => state.activitySettled)
  const error = useStore(state => state.error)
  const isTold = useLoadTold()
  const withSensor = useStore(
    useShallow(({ deviceDoor }) =>
      (Object.keys(deviceDoor) as HubKey[]).filter(hub => deviceDoor[hub]?.paired),
    ),
  )

  const houseModules = modulesInHouse(modules, houseId, houses)
  const doors = houseModules.flatMap(({ endpoints }) => endpoints)
  const door = doors.find(({ id }) => id === doorKey)
  const doorWithHistory = door && door.endpointId >= 0 ? door.id : undefined
  const pages = usePages(doorWithHistory)

  const feed = { rows: activity, modules, withSensor }
  const houseRows = rowsOfHouse(feed, houseId, houseModules)
  // Where a door's own history can't be had, the house knows some of it.
  const source = pages.rows.length > 0 ? pages.rows : houseRows
  const doorRows = door ? rowsOfDoor({ ...feed, rows: source }, door.id) : []
  const rows = doorKey === undefined ? withoutGaps(houseRows, houseModules) : doorRows
  const isWaiting = pages.isWaiting || (!isSettled && pages.rows.length === 0)
  // Until the hubs are known only the house's own events may be there, as if nothing else had happened.
  const isPartial = modules.length === 0 && !isTold
  return {
    doors,
    items: isWaiting || isPartial ? [] : withTitles(rows, row => isOnDay(row, today)),
    /** The list may still be empty although something has happened. */
    isAwaited: isWaiting || !isTold,
    failure: pages.failed ? t('toast.loadFailed') : isTold ? null : error,
    onRetry: pages.failed ? pages.refresh : undefined,
    hasOwnHistory: doorWithHistory !== undefined,
    refreshing: pages.refreshing,
    refresh: pages.refresh,
    loadMore: pages.loadMore,
  }
}

/** The pages of the house's feed, or those of the history that the server keeps of a door. */
function usePages(doorKey: string | undefined) {
  const history = useStore(state => state.endpointActivity)
  const refreshing = useStore(state => state.refreshing)
  const refresh = useStore(state => state.refresh)
  const loadMore = useStore(state => state.loadMoreActivity)
  const load = useStore(state => state.loadEndpointActivity)
  // What happened while nobody looked is asked for as well.
  useEffect(() => {
    if (doorKey !== undefined) void load(doorKey, { reset: true })
  }, [doorKey, load])

  if (doorKey === undefined)
    return { rows: [], isWaiting: false, failed: false, refreshing, loadMore, refresh }
  const isHeld = history.key === doorKey
  return {
    rows: isHeld ? history.rows : [],
    isWaiting: !isHeld || history.loading || (history.refreshing && history.rows.length === 0),
    failed: isHeld && history.failed,
    refreshing: history.refreshing,
    loadMore: () => load(doorKey),
    refresh: () => load(doorKey, { reset: true }),
  }
}
