import { useEffect, useState } from 'react'
import { authAPI } from '@/core/api/auth'
import { leaseNeedsTopUp } from '@/core/keys/unlock-lease'
import { useAuthStore } from '@/core/session/auth-store'
import { onReconnected } from '@/core/session/connectivity'
import { applyPendingOta, wireForegroundOta } from '@/core/update-policy/bundle'
import { refreshPolicy } from '@/core/update-policy/policy'
import { repeat } from '@/lib/repeat'
import { appState, crashReporter } from '@/platform'
import { syncHouseOnNews } from '@/services/notices/push'
import { syncHouse, useHouseStore } from '@/store/house-store'
import { useAppFonts } from '@/ui/app-fonts'

const FONTS_WAIT_MS = 8000
const HOUSES_AGAIN_MS = 20_000

/** Whether everything is there that the first page needs. */
export function useReady(restoring: Promise<unknown>): boolean {
  const [restored, setRestored] = useState(false)
  const [fontsLate, setFontsLate] = useState(false)
  const fontsLoaded = useAppFonts()

  useEffect(() => {
    restoring.then(() => setRestored(true))
    const timer = setTimeout(() => setFontsLate(true), FONTS_WAIT_MS)
    return () => clearTimeout(timer)
  }, [restoring])

  return restored && (fontsLoaded || fontsLate)
}

/** Begins before the first page shows, and goes on for as long as the app does. */
export function useLifelongWork() {
  useEffect(() => {
    const stopTopUp = onForeground(() => {
      if (useAuthStore.getState().isAuthenticated && leaseNeedsTopUp()) authAPI.me().catch(() => {})
    })
    refreshPolicy()
    applyPendingOta()
    const stopOta = wireForegroundOta()
    return () => {
      stopTopUp()
      stopOta()
    }
  }, [])
}

/** Keeps the houses those of the signed-in user. */
export function useHouseSync(ready: boolean) {
  const isSignedIn = useAuthStore(auth => auth.isAuthenticated && !auth.needsProfile) && ready

  useEffect(() => {
    if (!isSignedIn) return
    syncHouse()
    const stops = [onForeground(syncHouse), onReconnected(syncHouse), syncHouseOnNews()]
    return () => {
      for (const stop of stops) stop()
    }
  }, [isSignedIn])

  // Whoever has none has mostly been invited, and no notice reaches them before they have one.
  const isMissing = useHouseStore(
    ({ houses, supported, syncFailed }) => syncFailed || (supported && houses.length === 0),
  )
  const isWaiting = isSignedIn && isMissing
  useEffect(() => (isWaiting ? repeat(syncInFront, HOUSES_AGAIN_MS) : undefined), [isWaiting])
}

const syncInFront = async () => {
  if (appState.current() === 'active') await syncHouse()
}

/** Crash reports name the account, and nothing else of the person. */
export function useCrashReportUser() {
  const id = useAuthStore(auth => auth.user?.id)
  useEffect(() => crashReporter.setUser(id === undefined ? null : { id: String(id) }), [id])
}

const onForeground = (run: () => void) => appState.subscribe(state => state === 'active' && run())
