import { useIsFocused } from 'expo-router'
import { useEffect } from 'react'
import { appState } from '@/platform'
import { useStore } from '@/store/device-store'

/** Lets no door open by itself, and no notice of a near door come, while somebody looks at the page. */
export function useDoorsAtRest(isWanted = true): void {
  const rests = useIsFocused() && isWanted
  useEffect(() => {
    if (!rests) return
    const { setCalibrating } = useStore.getState()
    setCalibrating(appState.current() === 'active')
    const stop = appState.subscribe(state => setCalibrating(state === 'active'))
    return () => {
      stop()
      setCalibrating(false)
    }
  }, [rests])
}
