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
import { LoadFailed } from '@/components/load/load-failed'
import { useAuthUser } from '@/core/session/auth-store'
import { inServerTime } from '@/core/session/server-clock'
import { useChevrons, useRowDir } from '@/i18n/direction'
import { useT } from '@/i18n/lookup'
import { stopwatch } from '@/lib/deadline'
import { useInsets } from '@/platform'
import { useStore } from '@/store/device-store'
import { AppText } from '@/ui/app-text'
import { Chip } from '@/ui/chip'
import { DetailHeader } from '@/ui/detail-header'
import { Icon } from '@/ui/icon'
import { useByMinute } from '@/ui/now-tick'
import { ScreenFrame } from '@/ui/screen-frame'
import { GLASS_TAB_CLEARANCE } from '@/ui/tab-bar-size'
import { space, useTheme } from '@/ui/theme'
import { DoorFilter } from './door-filter'
import { midnightOf, type Reader } from './event-line'
import { EventRow } from './event-row'
import type { ListItem } from './shown-rows'
import { useEvents } from './use-events'

const NOTHING = { id: 'nothing' } as const
/** A scroll is told many times in a second: a server that has refused a page must not be asked each time. */
const ASK_AGAIN_MS = 2000

/** What happened at the doors of the selected house. */
export function Activity() {
  const { c } = useTheme()
  const { t } = useT()
  const { bottom } = useInsets()
  const today = useByMinute(now => midnightOf(inServerTime(now)))
  const reader = useReader(today)
  const modules = useStore(state => state.modules)
  const { selected, select, wasOpenedAtDoor } = useSelectedDoor()
  const { doors, items, isAwaited, failure, onRetry, hasOwnHistory, ...pages } = useEvents(selected, today)

  const showAll = selected === undefined ? undefined : () => select()
  const nothing = <NoEvents isAwaited={isAwaited} failure={failure} onRetry={onRetry} onShowAll={showAll} />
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
        // A list that was empty for a moment draws its next rows late in browsers, so it never is.
        data={items.length > 0 ? items : [NOTHING]}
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
        ListFooterComponent={<LoadingMore ofDoor={hasOwnHistory} />}
      />
    </ScreenFrame>
  )
}

function useReader(today: number): Reader {
  const { t, lang } = useT()
  const myId = useAuthUser()?.id.toString()
  const people = useStore(state => state.users)
  const actors = useStore(state => state.activityActors)
  return { people, actors, myId, t, lang, today }
}

interface NoEventsProps extends Pick<ReturnType<typeof useEvents>, 'isAwaited' | 'failure' | 'onRetry'> {
  /** Where only one door's events are wanted. */
  onShowAll?: () => void
}

/** Stands in place of the events. */
function NoEvents({ isAwaited, failure, onRetry, onShowAll }: NoEventsProps) {
  const { c } = useTheme()
  const { t } = useT()
  if (failure) return <LoadFailed error={failure} onRetry={onRetry} />
  if (isAwaited) return <ActivityIndicator color={c.accent} style={styles.nothing} />
  return (
    <View style={styles.nothing}>
      <AppText color={c.textDim} center>
        {t(onShowAll ? 'activity.empty.filtered' : 'activity.empty.title')}
      </AppText>
      {onShowAll && <Chip label={t('activity.showAll')} onPress={onShowAll} />}
    </View>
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
