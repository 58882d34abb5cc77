import { useEffect, useRef, useState } from 'react'
import { newestOf } from '@/lib/newest'
import { pause } from '@/lib/pause'
import { appState } from '@/platform'
import {
  canListNetworks,
  ensureWifiLocation,
  getCurrentSsid,
  type ScannedNetwork,
  scanWifi,
  visibleNetworks,
} from './networks'

/** A phone that has just begun to listen may hear nothing at first. */
const PAUSES_MS = [0, 1500, 2500]

interface Heard {
  phoneNetwork?: string
  scanned: ScannedNetwork[]
}

const NOTHING: Heard = { scanned: [] }

/** The networks around. Nobody looks for them before `search`. */
export function useNetworks() {
  const [isSearching, setSearching] = useState(false)
  const [isLocationOff, setLocationOff] = useState(false)
  const [{ phoneNetwork, scanned }, setHeard] = useState(NOTHING)
  const [begin] = useState(newestOf)
  const searching = useRef(false)

  async function search(mayAsk = true) {
    if (!canListNetworks()) return
    const isNewest = begin()
    searching.current = true
    setSearching(true)
    const readiness = await ensureWifiLocation(mayAsk)
    if (!isNewest()) return
    setLocationOff(readiness === 'off')
    if (readiness === 'ready') {
      for (const ms of PAUSES_MS) {
        if (ms > 0) await pause(ms)
        const [phoneNetwork, scanned] = await Promise.all([getCurrentSsid(), scanWifi()])
        if (!isNewest()) return
        setHeard({ phoneNetwork, scanned })
        if (scanned.length > 0) break
      }
    } else setHeard(NOTHING)
    searching.current = false
    setSearching(false)
  }

  // Whoever comes back may have switched location on.
  const lookAgain = useRef(search)
  useEffect(() => {
    lookAgain.current = search
  })
  useEffect(() => {
    if (!isLocationOff) return
    return appState.subscribe(state => {
      if (state === 'active' && !searching.current) void lookAgain.current(false)
    })
  }, [isLocationOff])

  return {
    networks: visibleNetworks(phoneNetwork, scanned),
    isSearching,
    isLocationOff,
    search,
  }
}
