import { useIsFocused } from 'expo-router'
import { createContext, type ReactNode, useContext, useEffect, useRef, useState } from 'react'
import {
  type NativeScrollEvent,
  type NativeSyntheticEvent,
  ScrollView,
  type ScrollViewInstance,
  StyleSheet,
  useWindowDimensions,
  View,
  type ViewProps,
} from 'react-native'
import { clamp } from '@/lib/clamp'
import { useInsets } from '@/platform'
import { useBarHeight } from '@/ui/bar-height'
import { TapShield } from '@/ui/settled'
import { frostedSurface, SQUARE_BOTTOM, space, useTheme } from '@/ui/theme'
import { ProgressDots } from './progress-dots'

/** While the pager moves by itself, its scroll events name the pages it passes. */
const MOVE_MS = 500

export function usePager(pages: number) {
  const [width, setWidth] = useState(useWindowDimensions().width)
  const scrollView = useRef<ScrollViewInstance>(null)
  const movingUntil = useRef(0)
  const [page, setPage] = useState(0)

  function goTo(index: number) {
    const target = clamp(index, 0, pages - 1)
    if (target === page) return
    scrollView.current?.scrollTo({ x: target * width, animated: true })
    setPage(target)
    movingUntil.current = Date.now() + MOVE_MS
  }

  function onScroll({ nativeEvent }: NativeSyntheticEvent<NativeScrollEvent>) {
    if (Date.now() >= movingUntil.current) setPage(Math.round(Math.abs(nativeEvent.contentOffset.x) / width))
  }

  return { pages, page, goTo, scrollView, onScroll, width, setWidth }
}

type PagerState = ReturnType<typeof usePager>

const InSight = createContext(false)

/** What a page is about. A screen reader tells it as the page comes, and reads none of those beside it. */
export const PageWords = (words: ViewProps) => (
  // Android hears of no change in a view that it has merged into another.
  <View collapsable={false} aria-live={useContext(InSight) ? 'polite' : 'off'} {...words} />
)

/** Pages beside each other, to be swiped. */
export function Pager({ pager, children }: { pager: PagerState; children: ReactNode[] }) {
  const { page, scrollView, onScroll, width, setWidth } = pager
  return (
    <ScrollView
      ref={scrollView}
      horizontal
      pagingEnabled
      showsHorizontalScrollIndicator={false}
      scrollEventThrottle={16}
      keyboardShouldPersistTaps="handled"
      onScroll={onScroll}
      onLayout={({ nativeEvent }) => setWidth(nativeEvent.layout.width)}
      style={styles.fill}
    >
      {children.map((child, at) => (
        <View // biome-ignore lint/suspicious/noArrayIndexKey: the pages are always the same
          key={at}
          // The same native view, whether hidden or not.
          collapsable={false}
          aria-hidden={at !== page}
          style={[styles.page, { width }]}
        >
          <InSight value={at === page}>{child}</InSight>
        </View>
      ))}
    </ScrollView>
  )
}

const BAR_RADIUS = 28

/** What stands at the page's lower edge whatever scrolls above it: with a `pager` its dots, then the buttons. */
export function BottomBar({ pager, children }: { pager?: PagerState; children: ReactNode }) {
  const theme = useTheme()
  const { bottom } = useInsets()
  const isFocused = useIsFocused()
  const [height, setHeight] = useState(0)
  useEffect(() => {
    if (!isFocused) return
    useBarHeight.setState({ height })
    return () => useBarHeight.setState({ height: 0 })
  }, [isFocused, height])
  return (
    <View
      onLayout={({ nativeEvent }) => setHeight(nativeEvent.layout.height)}
      style={[
        frostedSurface(theme, BAR_RADIUS, theme.g.bar, { lift: 'up' }),
        styles.bar,
        { ...SQUARE_BOTTOM, paddingBottom: bottom + space.lg },
      ]}
    >
      {pager && <ProgressDots total={pager.pages} active={pager.page} />}
      {children}
      {pager && <TapShield key={pager.page} />}
    </View>
  )
}

const styles = StyleSheet.create({
  fill: { flex: 1 },
  page: { height: '100%' },
  bar: { paddingTop: space.lg, paddingHorizontal: space.xl, gap: space.lg },
})
