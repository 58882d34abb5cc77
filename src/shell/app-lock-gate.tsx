/*
 * Shows a lock screen in place of the signed-in app until the shared unlocked flag is up. The gate
 * follows both that flag and the `appLock` setting: with the lock on it leaves the flag to
 * `keepLocked`, with the lock off it raises the flag itself. The lock screen offers two ways on,
 * unlocking or signing out.
 */
import { type ReactNode, useEffect } from 'react'
import { StyleSheet, View } from 'react-native'
import { useAppUnlocked } from '@/core/session/app-lock'
import { useT } from '@/i18n/i18n'
import { useInsets } from '@/platform'
import { useSettings } from '@/settings/settings-store'
import { signOut } from '@/store/sign-out'
import { GlassCard, MeshBackground } from '@/ui/glass'
import { Icon } from '@/ui/icon'
import { glassWell, radius, space, useTheme } from '@/ui/theme'
import { AppText, Button } from '@/ui/ui'
import { keepLocked, unlockApp } from './keep-locked'

/** Shows the signed-in app only to who may hold the phone. */
export function AppLockGate({ children }: { children: ReactNode }) {
  const appLock = useSettings(settings => settings.appLock)
  const { unlocked, setUnlocked } = useAppUnlocked()
  useEffect(() => {
    // React runs what `keepLocked` returns as the cleanup, when the setting changes or the gate
    // goes.
    if (appLock) return keepLocked()
    // Requests from links and notices wait for this flag, so it must be up in an app without a
    // lock too.
    setUnlocked(true)
  }, [appLock, setUnlocked])
  // Kept apart from the effect above, so that switching the setting does not lower the flag; it
  // falls when the gate leaves the tree.
  useEffect(() => () => setUnlocked(false), [setUnlocked])
  // Without a lock the children show from the first render, before the effect has raised the flag.
  // Behind the lock screen they are not mounted at all, so their local state is lost.
  return unlocked || !appLock ? children : <LockScreen />
}

function LockScreen() {
  const theme = useTheme()
  const { t } = useT()
  const { top, bottom } = useInsets()
  return (
    <View style={[styles.page, { backgroundColor: theme.c.bg, paddingTop: top, paddingBottom: bottom }]}>
      <MeshBackground />
      <GlassCard style={styles.card}>
        <View style={[glassWell(theme, radius.card), styles.tile]}>
          <Icon name="lock-closed" size={28} color={theme.c.accent} />
        </View>
        <AppText variant="heading" weight="bold" role="heading" center>
          {t('lock.title')}
        </AppText>
        <AppText variant="label" color={theme.c.textDim} center>
          {t('lock.body')}
        </AppText>
        <Button title={t('lock.unlock')} fullWidth onPress={unlockApp} style={{ marginTop: space.sm }} />
        <Button title={t('profile.signOut')} variant="ghost" onPress={signOut} />
      </GlassCard>
    </View>
  )
}

const styles = StyleSheet.create({
  page: { flex: 1, alignItems: 'center', justifyContent: 'center' },
  card: {
    width: '100%',
    maxWidth: 340,
    padding: space.xl,
    alignItems: 'center',
    gap: space.md,
  },
  tile: { width: 64, height: 64, alignItems: 'center', justifyContent: 'center' },
})
