import { useIsFocused } from 'expo-router'
import { useEffect, useRef } from 'react'
import { type HeldLink, holdLink } from '@/ble/warm/hold-link'
import { useSettings } from '@/settings/settings-store'
import { PAIR_WAIT_MS } from '@/store/device/doors/sensor-pairing'

/** How often a lost link is opened anew. In the other modes the app's own scan finds the hub again, too. */
const WARM_MS = { tap: 2000, scanning: 8000 }

/**
 * Keeps the link to a hub open while a page waits for what the hub has to tell, for `windowMs`. Answers how to begin that
 * time anew.
 */
export function useHoldLockLink(
  hubId: string | undefined,
  active: boolean,
  windowMs = PAIR_WAIT_MS,
): () => void {
  const isFocused = useIsFocused()
  const everyMs = useSettings(({ bleMode }) => (bleMode === 'tap' ? WARM_MS.tap : WARM_MS.scanning))
  const wanted = active && isFocused ? hubId : undefined
  const link = useRef<HeldLink>(undefined)
  useEffect(() => {
    if (wanted === undefined) return
    const held = holdLink(wanted, everyMs, windowMs)
    link.current = held
    return held.letGo
  }, [wanted, everyMs, windowMs])
  return () => link.current?.renew()
}
