import { useIsFocused } from 'expo-router'
import { useEffect } from 'react'
import { useDoorUiLog } from '@/components/device/door-ui-log'
import { useDoorPoll } from '@/components/device/use-door'
import { facts } from '@/platform'
import { useSettings } from '@/settings/settings-store'
import { useStore } from '@/store/device-store'
import { startHomeScan } from '../hold/home-scan'
import { followSignals } from '../hold/home-signals'

/** What goes on while somebody looks at Home. */
export function useHomeJobs(): void {
  const isFocused = useIsFocused()
  useDoorPoll()
  useDoorUiLog()

  useEffect(() => {
    if (!isFocused) return
    useStore.getState().expectDoorRefresh()
    return followSignals()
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
