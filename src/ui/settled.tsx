import { useIsFocused } from 'expo-router'
import { useEffect, useLayoutEffect, useState } from 'react'
import { Keyboard, StyleSheet, View } from 'react-native'
import { create } from 'zustand'

/** A finger that is on its way can't follow what moves: it was meant for what stood there before. */
export const ON_ITS_WAY_MS = 400

/** Whether what has just come, or moved to another `place`, may take touches yet. */
export function useSettled(place = ''): boolean {
  const [settled, setSettled] = useState<string>()
  useEffect(() => {
    const timer = setTimeout(setSettled, ON_ITS_WAY_MS, place)
    return () => {
      clearTimeout(timer)
      setSettled(undefined)
    }
  }, [place])
  return settled === place
}

/** How many dialogs and sheets are open. */
const useOpenOverlays = create(() => 0)

/**
 * For a dialog or a sheet: what it uncovers as it closes has just come, like a page that comes back. The page's keyboard
 * would lie over it.
 */
export const useCoversPage = (isOpen: boolean) =>
  useLayoutEffect(() => {
    if (!isOpen) return
    Keyboard.dismiss()
    useOpenOverlays.setState(count => count + 1)
    return () => useOpenOverlays.setState(count => count - 1)
  }, [isOpen])

/**
 * Lies over what has just come, such as a dialog or a page, also one that comes back. The second of two quick taps, which
 * was meant for what the first one has pressed, then presses nothing else.
 */
export const TapShield = () =>
  useSettled(`${useIsFocused()} ${useOpenOverlays()}`) ? null : (
    <View collapsable={false} style={StyleSheet.absoluteFill} />
  )
