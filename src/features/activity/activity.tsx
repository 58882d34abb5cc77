import { useCanGoBack, useLocalSearchParams, useNavigation, useRouter } from 'expo-router'
import { useEffect, useEffectEvent, useRef, useState } from 'react'
import {
  ActivityIndicator,
  FlatList,
  type FlatListInstance,
  type NativeScrollEvent,
  type NativeSyntheticEvent,
  RefreshControl,
  StyleSheet,
  View,
} from 'react-native'
import { useShallow } from 'zustand/react/shallow'
import { LoadFailed } from '@/components/load/load-failed'
import { useLoadTold } from '@/components/load/use-load-told'
import { useAuthUser } from '@/core/session/auth-store'
import { inServerTime } from '@/core/session/server-clock'
import { useChevrons, useRowDir } from '@/i18n/direction'
import { useT } from '@/i18n/lookup'
import { stopwatch } from '@/lib/deadline'
import { modulesInHouse } from '@/model/records/house'
import type { HubKey } from '@/model/records/module'
import { useInsets } from '@/platform'
import { withoutGaps } from '@/store/device/load/feeds'
import { useStore } from '@/store/device-store'
import { useHouseStore, useSelectedHouse } from '@/store/house-store'
import { AppText } from '@/ui/app-text'
import { Chip } from '@/ui/chip'
import { DetailHeader } from '@/ui/detail-header'
import { Icon } from '@/ui/icon'
import { useByMinute } from '@/ui/now-tick'
import { ScreenFrame } from '@/ui/screen-frame'
import { GLASS_TAB_CLEARANCE } from '@/ui/tab-bar-size'
import { space, useTheme } from '@/ui/theme'
import { DoorFilter } from './door-filter'
import { isOnDay, midnightOf, type Reader } from './event-line'
import { EventRow } from './event-row'
import { type ListItem, rowsOfDoor, rowsOfHouse, withTitles } from './shown-rows'

const NOTHING = { id: 'nothing' } as const
/** A scroll is told many times in a second: a server that has refused a page must not be asked each time. */
const ASK_AGAIN_MS = 2000

/** What happened at the doors of the selected house. */
export function Activity() {
  const { c } = useTheme()
  const { t, lang } = useT()
  const { bottom } = useInsets()
  const today = useByMinute(now => midnightOf(inServerTime(now)))
  const myId = useAuthUser()?.id.toString()
  const houses = useHouseStore(state => state.houses)
  const houseId = useSelectedHouse()?.id
  const modules = useStore(state => state.modules)
  const people = useStore(state => state.users)
  const actors = useStore(state => state.activityActors)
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
  const { selected, select, wasOpenedAtDoor } = useSelectedDoor()
  const door = doors.find(({ id }) => id === selected)
  const doorWithHistory = door && door.endpointId >= 0 ? door.id : undefined
  const pages = usePages(doorWithHistory)

  const feed = { rows: activity, modules, withSensor }
  const houseRows = rowsOfHouse(feed, houseId, houseModules)
  // Where a door's own history can't be had, the house knows some of it.
  const source = pages.rows.length > 0 ? pages.rows : houseRows
  const doorRows = door ? rowsOfDoor({ ...feed, rows: source }, door.id) : []
  const rows = selected === undefined ? withoutGaps(houseRows, houseModules) : doorRows
  const isWaiting = pages.isWaiting || (!isSettled && pages.rows.length === 0)
  // Until the hubs are known only the house's own events may be there, as if nothing else had happened.
  const isPartial = modules.length === 0 && !isTold
  const found = isWaiting || isPartial ? [] : withTitles(rows, row => isOnDay(row, today))
  // A list that was empty for a moment draws its next rows late in browsers, so it never is.
  const items = found.length > 0 ? found : [NOTHING]

  const reader: Reader = { people, actors, myId, t, lang, today }
  const failure = pages.failed ? t('toast.loadFailed') : isTold ? null : error
  const nothing = failure ? (
    <LoadFailed error={failure} onRetry={pages.failed ? pages.refresh : undefined} />
  ) : isWaiting || !isTold ? (
    <ActivityIndicator color={c.accent} style={styles.nothing} />
  ) : (
    <View style={styles.nothing}>
      <AppText color={c.textDim} center>
        {t(selected === undefined ? 'activity.empty.title' : 'activity.empty.filtered')}
      </AppText>
      {selected !== undefined && <Chip label={t('activity.showAll')} onPress={() => select()} />}
    </View>
  )
  const renderItem = ({ item }: { item: ListItem | typeof NOTHING }) => {
    if ('row' in item)
      return (
        <EventRow {...item} module={modules.find(({ id }) => id === item.row.moduleId)} reader={reader} />
      )
    if (!('title' in item)) return nothing
    return (
      <AppText variant="label" weight="bold" color={c.textDim} role="heading" style={styles.group}>
        {t(item.title)}
      </AppText>
    )
  }

  const sinceFailure = useRef(() => Number.POSITIVE_INFINITY)
  async function loadMore() {
    if ((await pages.loadMore()) === 'failed') sinceFailure.current = stopwatch()
  }

  const list = useRef<FlatListInstance>(null)
  useTabPressed(() => {
    select()
    list.current?.scrollToOffset({ offset: 0, animated: false })
  })

  return (
    <ScreenFrame>
      <FlatList
        ref={list}
        data={items}
        keyExtractor={item => item.id}
        renderItem={renderItem}
        // Once for each length of the list: scrolling on asks again after a page that didn't come or added nothing.
        onEndReached={loadMore}
        onEndReachedThreshold={1}
        onScroll={event => isNearEnd(event) && sinceFailure.current() >= ASK_AGAIN_MS && void loadMore()}
        windowSize={11}
        refreshControl={
          <RefreshControl
            refreshing={pages.refreshing}
            onRefresh={() => void pages.refresh()}
            tintColor={c.accent}
          />
        }
        showsVerticalScrollIndicator={false}
        contentContainerStyle={[styles.page, { paddingBottom: bottom + GLASS_TAB_CLEARANCE + space.md }]}
        ListHeaderComponent={
          <View style={styles.head}>
            <DetailHeader title={t('activity.title')} subtitle={t('activity.sub')} style={styles.title} />
            {wasOpenedAtDoor && <BackChip />}
            {doors.length > 0 && <DoorFilter doors={doors} selected={selected} onSelect={select} />}
          </View>
        }
        // Of one height, or it would make the list longer and shorter again, and each time its end would be reached.
        ListFooterComponent={<LoadingMore ofDoor={doorWithHistory !== undefined} />}
      />
    </ScreenFrame>
  )
}

/** The door whose events are wanted: the one that the route names, until the person chooses another. */
function useSelectedDoor() {
  const navigation = useNavigation()
  const { endpoint } = useLocalSearchParams<{ endpoint?: string }>()
  const [named, setNamed] = useState(endpoint)
  const [selected, setSelected] = useState(endpoint)
  if (endpoint !== named) {
    setNamed(endpoint)
    setSelected(endpoint)
  }
  return {
    selected,
    /** A door, or all of them. A route that named a door names this one: a link back to the old one must count. */
    select(doorKey?: string) {
      setSelected(doorKey)
      if (endpoint !== undefined) navigation.setParams({ endpoint: doorKey } as never)
    },
    wasOpenedAtDoor: endpoint !== undefined,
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

/** Looks by itself: the list need not be drawn anew each time that a page is asked for. */
function LoadingMore({ ofDoor }: { ofDoor: boolean }) {
  const { c } = useTheme()
  const isLoading = useStore(state =>
    ofDoor ? state.endpointActivity.loadingMore : state.activityLoadingMore,
  )
  return <View style={styles.more}>{isLoading && <ActivityIndicator color={c.accent} />}</View>
}

/** Less than a screen away. */
const isNearEnd = ({ nativeEvent }: NativeSyntheticEvent<NativeScrollEvent>) =>
  nativeEvent.contentSize.height - nativeEvent.contentOffset.y < 2 * nativeEvent.layoutMeasurement.height

function useTabPressed(onPress: () => void) {
  const navigation = useNavigation()
  const press = useEffectEvent(onPress)
  useEffect(
    () => navigation.addListener('tabPress' as never, () => navigation.isFocused() && press()),
    [navigation],
  )
}

/** Asks by itself whether there is a way back: the whole list would be drawn anew with each page that opens or closes. */
function BackChip() {
  const { c } = useTheme()
  const { t } = useT()
  const router = useRouter()
  const { back } = useChevrons()
  const flexDirection = useRowDir()
  if (!useCanGoBack()) return null
  return (
    <View style={{ flexDirection }}>
      <Chip
        label={t('common.back')}
        icon={<Icon name={back} size={14} color={c.textDim} />}
        onPress={router.back}
      />
    </View>
  )
}

const styles = StyleSheet.create({
  page: { paddingTop: space.md, paddingHorizontal: space.lg },
  head: { gap: space.md },
  title: { marginBottom: 0 },
  group: { marginTop: space.lg, marginBottom: space.sm },
  nothing: { alignItems: 'center', gap: space.lg, paddingVertical: space.xxxl },
  more: { height: 52, justifyContent: 'center' },
})
