import { useIsFocused } from 'expo-router'
import { useEffect, useEffectEvent } from 'react'
import { appState } from '@/platform'

/** Runs each time people come to the page, also from outside the app: they may have been in the phone's settings. */
export function useOnArrival(onArrival: () => void) {
  const isFocused = useIsFocused()
  const arrive = useEffectEvent(onArrival)
  useEffect(() => {
    if (!isFocused) return
    arrive()
    return appState.subscribe(state => {
      if (state === 'active') arrive()
    })
  }, [isFocused])
}
