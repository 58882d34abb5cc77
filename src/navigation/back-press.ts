import { useIsFocused } from 'expo-router'
import { useEffect, useEffectEvent } from 'react'
import { backButton } from '@/platform'

/**
 * Takes the hardware back button while `active`. What became active last is asked first, so a new `onBack` must not
 * count as a new listener.
 */
export function useBackPress(active: boolean, onBack: () => void) {
  const back = useEffectEvent(onBack)
  useEffect(() => {
    if (!active) return
    return backButton.subscribe(() => {
      back()
      return true
    })
  }, [active])
}

/** The same for a page: it must not take the button from the page that lies over it. */
export const usePageBackPress = (active: boolean, onBack: () => void) =>
  useBackPress(useIsFocused() && active, onBack)
