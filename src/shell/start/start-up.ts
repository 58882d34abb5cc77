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
  const isAuthenticated = useAuthStore(auth => auth.isAuthenticated)
  const needsProfile = useAuthStore(auth => auth.needsProfile)

  useEffect(() => {
    if (!ready || !isAuthenticated || needsProfile) return
    syncHouse()
    const stops = [onForeground(syncHouse), onReconnected(syncHouse), syncHouseOnNews()]
    return () => {
      for (const stop of stops) stop()
    }
  }, [ready, isAuthenticated, needsProfile])

  // Meanwhile somebody without a house stands on an empty Home.
  const hasFailed = useHouseStore(state => state.syncFailed)
  useEffect(() => (hasFailed ? repeat(syncHouse, HOUSES_AGAIN_MS) : undefined), [hasFailed])
}

/** Crash reports name the account, and nothing else of the person. */
export function useCrashReportUser() {
  const id = useAuthStore(auth => auth.user?.id)
  useEffect(() => crashReporter.setUser(id === undefined ? null : { id: String(id) }), [id])
}

const onForeground = (run: () => void) => appState.subscribe(state => state === 'active' && run())
