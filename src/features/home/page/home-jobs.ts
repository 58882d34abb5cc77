import { useIsFocused } from 'expo-router'
import { useEffect } from 'react'
import { useDoorUiLog } from '@/components/device/door-ui-log'
import { useDoorPoll } from '@/components/device/use-door'
import { repeat } from '@/lib/repeat'
import { MINUTE_MS } from '@/lib/time'
import { appState, facts } from '@/platform'
import { useSettings } from '@/settings/settings-store'
import { useStore } from '@/store/device-store'
import { startHomeScan } from '../hold/home-scan'
import { followSignals } from '../hold/nearby'

/** What goes on while somebody looks at Home. */
export function useHomeJobs(): void {
  const isFocused = useIsFocused()
  useDoorPoll()
  useDoorUiLog()

  useEffect(() => {
    if (!isFocused) return
    useStore.getState().expectDoorRefresh()
    const stops = [followSignals(), repeat(refreshHeartbeats, MINUTE_MS)]
    return () => {
      for (const stop of stops) stop()
    }
  }, [isFocused])

  const isCalibrating = useStore(state => state.calibrating)
  const mode = useSettings(settings => settings.bleMode)
  const hubs = useStore(({ modules }) =>
    modules
      .filter(module => module.bleEnabled)
      .map(({ id, canonicalId }) => `${canonicalId} ${id}`)
      .sort()
      .join(),
  )
  // With "auto" the scan that opens doors hears them, too.
  const scans = isFocused && !isCalibrating && mode !== 'auto' && !facts.IS_WEB
  // biome-ignore lint/correctness/useExhaustiveDependencies: other hubs are other names to listen for
  useEffect(() => (scans ? startHomeScan() : undefined), [scans, hubs])
}

async function refreshHeartbeats() {
  const { modules, refreshHeartbeats } = useStore.getState()
  if (appState.current() === 'active' && modules.some(module => module.lastHeartbeat))
    await refreshHeartbeats()
}
