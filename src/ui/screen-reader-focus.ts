import { useEffect, useEffectEvent, useRef } from 'react'
import type { HostInstance, ViewInstance } from 'react-native'
import { screenReader } from '@/platform'

let lastUsed: HostInstance | undefined

/** Keeps the control that was used last: a phone's screen reader clicks it, a browser gives it the focus. */
export const noteUse = ({ target }: { target: unknown }) => {
  lastUsed = target as HostInstance
}

/** What lies above the pages, each with the control that opened it. */
const open: { opener: HostInstance | undefined }[] = []

/**
 * Takes a screen reader into what has opened, as soon as it is in place, and back to where it came from when nothing is
 * open any more, if the page below is still to be seen then.
 */
export function useScreenReaderInside(inPlace: boolean, isPageInFront: () => boolean) {
  const panel = useRef<ViewInstance>(null)
  const goBack = useEffectEvent((opener: HostInstance | undefined) => {
    lastUsed = opener
    if (opener && isPageInFront()) screenReader.moveTo(opener)
  })
  useEffect(() => {
    const own = { opener: lastUsed }
    open.push(own)
    return () => {
      const at = open.indexOf(own)
      open.splice(at, 1)
      const above = open[at]
      // What was opened from here may outlive this.
      if (above) above.opener = own.opener
      else goBack(own.opener)
    }
  }, [])

  // After the opener is known: in a browser the panel is the next thing that is used.
  useEffect(() => {
    if (inPlace && panel.current) screenReader.moveTo(panel.current)
  }, [inPlace])
  return panel
}
