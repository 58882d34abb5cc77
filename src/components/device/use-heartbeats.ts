import { useIsFocused } from 'expo-router'
import { useEffect } from 'react'
import { repeat } from '@/lib/repeat'
import { MINUTE_MS } from '@/lib/time'
import { appState } from '@/platform'
import { useStore } from '@/store/device-store'

/** Learns each minute which hubs are online, while somebody looks at the page. */
export function useHeartbeats(): void {
  const isFocused = useIsFocused()
  useEffect(() => (isFocused ? repeat(refresh, MINUTE_MS) : undefined), [isFocused])
}

async function refresh() {
  const { modules, refreshHeartbeats } = useStore.getState()
  if (appState.current() === 'active' && modules.some(module => module.lastHeartbeat))
    await refreshHeartbeats()
}
