import { useRouter, useSegments } from 'expo-router'
import { StatusBar } from 'expo-status-bar'
import { useEffect, useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { GestureHandlerRootView } from 'react-native-gesture-handler'
import { holdOtaReload } from '@/core/update-policy/bundle'
import { useLangStore } from '@/i18n/language'
import { HOME } from '@/navigation/home'
import { appState, crashReporter, display, facts, nativeSplash } from '@/platform'
import { MeshBackground } from '@/ui/backdrop/mesh-background'
import { useTheme } from '@/ui/theme'
import { forgetAfterSignOut } from '../signed-in/forget-account'
import { startCrashReports } from '../start/crash-reports'
import { RequiredAppUpdate } from '../start/required-app-update'
import { restore } from '../start/restore'
import { SplashOverlay } from '../start/splash-overlay'
import { useCrashReportUser, useHouseSync, useLifelongWork, useReady } from '../start/start-up'
import { registerServiceWorker } from '../start/web-service-worker'
import { PlainStack } from './plain-stack'
import { guardedPage } from './route-guard'
import { useStanding } from './standing'

nativeSplash.hold()
startCrashReports()
forgetAfterSignOut()
// The phone reads while the app's modules load.
const restoring = restore()
if (facts.IS_WEB) registerServiceWorker()

export const RootLayout = crashReporter.wrap(function RootLayout() {
  const { c } = useTheme()
  const ready = useReady(restoring)
  useLifelongWork()
  useCrashReportUser()
  useHouseSync(ready)
  useEffect(() => display.setBackgroundColor(c.bg), [c.bg])
  const lang = useLangStore(store => store.lang)
  useEffect(() => {
    // A browser's screen reader takes its voice by this.
    if (facts.IS_WEB) document.documentElement.lang = lang
  }, [lang])
  return ready ? <App /> : null
})

function App() {
  const { c, dark } = useTheme()
  const [splashDone, setSplashDone] = useState(false)
  useRouteGuard()
  useReloadHold()
  return (
    <GestureHandlerRootView
      style={[styles.fill, { backgroundColor: c.bg }]}
      onTouchStart={appState.noteTouch}
    >
      <StatusBar style={dark || !splashDone ? 'light' : 'dark'} />
      {facts.IS_WEB && <MeshBackground />}
      <View style={[styles.fill, facts.IS_WEB && styles.webColumn]}>
        <PlainStack />
      </View>
      {splashDone ? <RequiredAppUpdate /> : <SplashOverlay onDone={() => setSplashDone(true)} />}
    </GestureHandlerRootView>
  )
}

/** The only one that moves people between signing in, the introduction and the app. */
function useRouteGuard() {
  const router = useRouter()
  const segments = useSegments()
  const target = guardedPage(useStanding(), segments)
  // Also when another page follows that may not be shown either: the target then stays the same.
  // biome-ignore lint/correctness/useExhaustiveDependencies: see above
  useEffect(() => {
    if (!target) return
    // A link may have laid this page over the open app, which must not open once more.
    if (target === HOME) router.dismissTo(target)
    else router.replace(target)
  }, [router, target, segments])
}

/** A reload leads Home. Whoever looks something up in another app wants the page, and what they have typed there. */
function useReloadHold() {
  const isOnTab = useSegments().some(segment => segment === '(tabs)')
  useEffect(() => (isOnTab ? undefined : holdOtaReload('page')), [isOnTab])
}

const styles = StyleSheet.create({
  fill: { flex: 1 },
  webColumn: { width: '100%', maxWidth: 480, alignSelf: 'center' },
})
