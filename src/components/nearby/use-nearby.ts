import { useIsFocused } from 'expo-router'
import { useEffect, useEffectEvent, useRef, useState } from 'react'
import { ensureBluetoothOn } from '@/ble/radio/adapter'
import { type Nearby, type NearbyScan, NOTHING_YET, searchNearby } from './search'

export interface NearbySearch<Device> extends Nearby<Device> {
  /** Another search, for somebody who asks for it. */
  again(): void
}

interface NearbyOptions {
  /** False on the steps of a wizard that don't search. */
  isWanted?: boolean
  /** Each search begins with nothing found. */
  onStart?(): void
}

/** The devices around, searched for while the page is in front: from each arrival on, until 12 s have been listened. */
export function useNearby<Device extends { id: string }>(
  scan: NearbyScan<Device>,
  { isWanted = true, onStart }: NearbyOptions = {},
): NearbySearch<Device> {
  const [nearby, setNearby] = useState<Nearby<Device>>(NOTHING_YET)
  const search = useRef<ReturnType<typeof searchNearby>>(undefined)
  const start = useEffectEvent(() => searchNearby(scan, { onStart: () => onStart?.(), onNews: setNearby }))
  const runs = useIsFocused() && isWanted
  useEffect(() => {
    if (!runs) return
    const own = start()
    search.current = own
    return () => {
      own.stop()
      search.current = undefined
    }
  }, [runs])

  function again() {
    if (nearby.status === 'off') void ensureBluetoothOn()
    search.current?.again()
  }
  return { ...nearby, again }
}
