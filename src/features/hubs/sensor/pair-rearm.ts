import { useIsFocused } from 'expo-router'
import { useEffect } from 'react'
import { keepPairArmed } from '@/store/device/doors/sensor-pairing'
import { useStore } from '@/store/device-store'

/** Keeps a hub looking for its new sensor while a page waits for that. */
export function usePairRearm(moduleId: string | undefined, active: boolean): void {
  const isFocused = useIsFocused()
  const armed = active && isFocused ? moduleId : undefined
  useEffect(() => (armed === undefined ? undefined : keepPairArmed(useStore, armed)), [armed])
}
