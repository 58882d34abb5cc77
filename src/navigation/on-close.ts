import { useNavigation } from 'expo-router'
import { useEffect, useRef } from 'react'

/** Runs once the page has left the stack. Pages that cover it don't end it. */
export function useOnClose(onClose: () => void) {
  const navigation = useNavigation()
  const latest = useRef(onClose)
  const isListening = useRef(false)
  useEffect(() => {
    latest.current = onClose
  })
  useEffect(() => {
    if (isListening.current) return
    isListening.current = true
    // No clean-up: a page that is covered loses its effects, but must still hear of its end.
    const stop = navigation.addListener('removed', () => {
      stop()
      latest.current()
    })
  }, [navigation])
}
