import { Activity, type ReactNode, useEffect } from 'react'
import { StyleSheet, View } from 'react-native'
import { useAppUnlocked } from '@/core/session/app-lock'
import { useT } from '@/i18n/lookup'
import { usePageBackPress } from '@/navigation/back-press'
import { useSettings } from '@/settings/settings-store'
import { signOut } from '@/store/sign-out'
import { AppText } from '@/ui/app-text'
import { Button } from '@/ui/button'
import { GlassCard } from '@/ui/glass-card'
import { Icon } from '@/ui/icon'
import { useHostPortal } from '@/ui/overlays/sheet-host'
import { Screen } from '@/ui/screen'
import { radius, space, useTheme } from '@/ui/theme'
import { keepLocked, unlockApp } from './keep-locked'

export const useIsLocked = () => {
  const appLock = useSettings(settings => settings.appLock)
  const unlocked = useAppUnlocked(lock => lock.unlocked)
  return appLock && !unlocked
}

/** Draws what the shell shows above the pages, or the lock screen above everything. */
export function AppLockGate({ children }: { children: ReactNode }) {
  const appLock = useSettings(settings => settings.appLock)
  const isLocked = useIsLocked()
  useEffect(() => {
    const { setUnlocked } = useAppUnlocked.getState()
    if (appLock) return keepLocked()
    setUnlocked(true)
  }, [appLock])
  // Whoever signs in next has to pass it, too.
  useEffect(() => () => useAppUnlocked.getState().setUnlocked(false), [])
  useHostPortal(isLocked ? <LockScreen /> : null)
  return isLocked ? null : children
}

/**
 * Behind the lock screen a page is away and does nothing, but it keeps its place and what was typed: people look something
 * up elsewhere in the middle of a form.
 */
export function BehindLock({ children }: { children: ReactNode }) {
  return (
    <Activity mode={useIsLocked() ? 'hidden' : 'visible'}>
      <View style={styles.fill}>{children}</View>
    </Activity>
  )
}

function LockScreen() {
  const { c } = useTheme()
  const { t } = useT()
  // The back key would go back on the pages behind the lock.
  usePageBackPress(true, () => {})
  return (
    <Screen contentStyle={styles.page}>
      <GlassCard style={styles.card}>
        <View style={[styles.tile, { backgroundColor: c.accentSoft }]}>
          <Icon name="lock-closed" size={28} color={c.accent} />
        </View>
        <AppText variant="heading" weight="bold" role="heading" center>
          {t('lock.title')}
        </AppText>
        <AppText variant="label" color={c.textDim} center>
          {t('lock.body')}
        </AppText>
        <Button title={t('lock.unlock')} fullWidth onPress={unlockApp} style={{ marginTop: space.sm }} />
        <Button title={t('profile.signOut')} variant="ghost" onPress={signOut} />
      </GlassCard>
    </Screen>
  )
}

const styles = StyleSheet.create({
  fill: { flex: 1 },
  page: { flexGrow: 1, alignItems: 'center', justifyContent: 'center' },
  card: { width: '100%', maxWidth: 340, padding: space.xl, alignItems: 'center', gap: space.md },
  tile: { width: 64, height: 64, borderRadius: radius.card, alignItems: 'center', justifyContent: 'center' },
})
