import { useState } from 'react'
import { ScrollView, StyleSheet, useWindowDimensions, View } from 'react-native'
import { usePager } from '@/components/pager'
import { ProgressDots } from '@/components/progress-dots'
import { ensureKeyRegistered } from '@/core/keys/unlock-key'
import { useT } from '@/i18n/i18n'
import { usePageBackPress } from '@/navigation/back-press'
import { haptics, useInsets } from '@/platform'
import { useSettings } from '@/settings/settings-store'
import { useHouseStore } from '@/store/house-store'
import { MeshBackground } from '@/ui/backdrop/mesh-background'
import { PressableScale } from '@/ui/glass'
import { frostedSurface, SQUARE_BOTTOM, space, useTheme } from '@/ui/theme'
import { AppText, Button } from '@/ui/ui'
import { useEarlyMove } from './early-move'
import { AccessPage, ControlPage, HubPage } from './pages'

const PAGES = [ControlPage, HubPage, AccessPage]
const BAR_RADIUS = 28

/** Introduces the app to somebody who has no house yet. */
export function Onboarding() {
  const theme = useTheme()
  const { c, g } = theme
  const { t } = useT()
  const { top, left, right, bottom } = useInsets()
  const [width, setWidth] = useState(useWindowDimensions().width)
  const { page, goTo, scrollView, onScroll } = usePager(PAGES.length, width)
  const moveEarly = useEarlyMove()
  usePageBackPress(page > 0, () => goTo(page - 1))

  function finish() {
    haptics.notify('success')
    const { setBleMode, setOnboarded } = useSettings.getState()
    setBleMode('tap')
    // The signed-in shell registers the key again.
    ensureKeyRegistered().catch(() => {})
    setOnboarded(true)
    moveEarly(useHouseStore.getState().houses.length > 0 ? '/(app)/(tabs)' : '/(onboarding)/create-house')
  }

  return (
    <View style={[styles.fill, { backgroundColor: c.bg }]}>
      <MeshBackground />
      <ScrollView
        ref={scrollView}
        horizontal
        pagingEnabled
        showsHorizontalScrollIndicator={false}
        scrollEventThrottle={16}
        onScroll={onScroll}
        onLayout={({ nativeEvent }) => setWidth(nativeEvent.layout.width)}
        style={[styles.fill, { marginTop: top, marginLeft: left, marginRight: right }]}
      >
        {PAGES.map((Page, at) => (
          // A screen reader reads the page that comes, and none of those beside it.
          <View // biome-ignore lint/suspicious/noArrayIndexKey: the pages are always the same
            key={at}
            // Android hears of no change in a view that it has merged into another.
            collapsable={false}
            aria-live="polite"
            aria-hidden={at !== page}
            style={[styles.page, { width }]}
          >
            <Page />
          </View>
        ))}
      </ScrollView>

      <View
        style={[
          frostedSurface(theme, BAR_RADIUS, g.bar, { lift: 'up' }),
          styles.bar,
          { ...SQUARE_BOTTOM, paddingBottom: bottom + space.lg },
        ]}
      >
        <ProgressDots total={PAGES.length} active={page} />
        {page < PAGES.length - 1 ? (
          <View style={styles.choices}>
            <PressableScale role="button" aria-label={t('onb.skip')} hitSlop={12} onPress={finish}>
              <AppText variant="label" weight="semi" color={c.textDim}>
                {t('onb.skip')}
              </AppText>
            </PressableScale>
            <View style={styles.next}>
              <Button title={t('onb.next')} onPress={() => goTo(page + 1)} />
            </View>
          </View>
        ) : (
          <Button title={t('onb.start')} onPress={finish} />
        )}
      </View>
    </View>
  )
}

const styles = StyleSheet.create({
  fill: { flex: 1 },
  page: { height: '100%' },
  bar: {
    paddingTop: space.lg,
    paddingHorizontal: space.xl,
    gap: space.lg,
  },
  // Left to right in every language, as the pages are.
  choices: { flexDirection: 'row', alignItems: 'center', justifyContent: 'space-between' },
  next: { width: '46%' },
})
