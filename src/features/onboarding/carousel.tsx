import { StyleSheet, View } from 'react-native'
import { BottomBar, Pager, usePager } from '@/components/pager'
import { ensureKeyRegistered } from '@/core/keys/unlock-key'
import { useT } from '@/i18n/lookup'
import { usePageBackPress } from '@/navigation/back-press'
import { HOME } from '@/navigation/home'
import { haptics, useInsets } from '@/platform'
import { useSettings } from '@/settings/settings-store'
import { useHouseStore } from '@/store/house-store'
import { AppText } from '@/ui/app-text'
import { MeshBackground } from '@/ui/backdrop/mesh-background'
import { Button } from '@/ui/button'
import { PressableScale } from '@/ui/pressable-scale'
import { useTheme } from '@/ui/theme'
import { useEarlyMove } from './early-move'
import { AccessPage, ControlPage, HubPage } from './pages'

const PAGES = [<ControlPage key="control" />, <HubPage key="hub" />, <AccessPage key="access" />]

/** Introduces the app to somebody who has no house yet. */
export function Onboarding() {
  const { c } = useTheme()
  const { t } = useT()
  const { top, left, right } = useInsets()
  const pager = usePager(PAGES.length)
  const { page, goTo } = pager
  const moveEarly = useEarlyMove()
  usePageBackPress(page > 0, () => goTo(page - 1))

  function finish() {
    haptics.notify('success')
    const { setBleMode, setOnboarded } = useSettings.getState()
    setBleMode('tap')
    // The signed-in shell registers the key again.
    ensureKeyRegistered().catch(() => {})
    setOnboarded(true)
    moveEarly(useHouseStore.getState().houses.length > 0 ? HOME : '/(onboarding)/create-house')
  }

  return (
    <View style={[styles.fill, { backgroundColor: c.bg }]}>
      <MeshBackground />
      <View style={[styles.fill, { marginTop: top, marginLeft: left, marginRight: right }]}>
        <Pager pager={pager}>{PAGES}</Pager>
      </View>

      <BottomBar pager={pager}>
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
      </BottomBar>
    </View>
  )
}

const styles = StyleSheet.create({
  fill: { flex: 1 },
  // Left to right in every language, as the pages are.
  choices: { flexDirection: 'row', alignItems: 'center', justifyContent: 'space-between' },
  next: { width: '46%' },
})
