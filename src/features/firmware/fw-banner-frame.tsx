import { type ReactNode, useEffect } from 'react'
import { StyleSheet, View } from 'react-native'
import { useChevrons, useRowDir } from '@/i18n/direction'
import { useT } from '@/i18n/lookup'
import { openRoute } from '@/navigation/open-route'
import { useInsets } from '@/platform'
import { fwJobPercent, isFwJobActive, useFwJob } from '@/services/firmware/fw-job'
import { setFwBannerHeight, useFwScreen } from '@/settings/fw-screen-state'
import { AppText } from '@/ui/app-text'
import { MeshBackground } from '@/ui/backdrop/mesh-background'
import { Icon } from '@/ui/icon'
import { PressableScale } from '@/ui/pressable-scale'
import { liquidPill, space, useTheme } from '@/ui/theme'

const HEIGHT = 38

/** The pages, below the banner of a running firmware update. They leave the system's bar to it. */
export function FwBannerFrame({ children }: { children: ReactNode }) {
  const isRunning = useFwJob(({ job }) => isFwJobActive(job))
  const isVisible = !useFwScreen(screen => screen.open) && isRunning
  useEffect(() => {
    if (!isVisible) setFwBannerHeight(0)
  }, [isVisible])
  return (
    <View style={styles.fill}>
      {isVisible && <MeshBackground />}
      {isVisible && <FwUpdateBanner />}
      <View style={styles.fill}>{children}</View>
    </View>
  )
}

/** Leads back to the page of the update. */
function FwUpdateBanner() {
  const theme = useTheme()
  const { t } = useT()
  const { forward } = useChevrons()
  const flexDirection = useRowDir()
  const { top } = useInsets()
  const moduleId = useFwJob(({ job }) => job?.moduleId ?? '')
  const pct = useFwJob(({ job }) => (job ? fwJobPercent(job) : 0))
  const text = t('fw.banner', { pct })
  return (
    <View
      style={{ paddingTop: top + space.xs, paddingHorizontal: space.lg, paddingBottom: space.xs }}
      onLayout={({ nativeEvent }) => setFwBannerHeight(nativeEvent.layout.height)}
    >
      <PressableScale
        role="button"
        aria-label={text}
        onPress={() => openRoute({ pathname: '/(app)/firmware-update', params: { id: moduleId } })}
        style={[liquidPill(theme), styles.pill, { flexDirection }]}
      >
        <Icon name="arrow-up-circle-outline" size={18} color={theme.c.accent} />
        <AppText variant="label" weight="semi" numberOfLines={1} style={styles.fill}>
          {text}
        </AppText>
        <Icon name={forward} size={16} color={theme.c.textDim} />
      </PressableScale>
    </View>
  )
}

const styles = StyleSheet.create({
  fill: { flex: 1 },
  pill: { minHeight: HEIGHT, alignItems: 'center', gap: space.sm, paddingHorizontal: space.md },
})
