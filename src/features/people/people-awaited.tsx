import { useState } from 'react'
import { ActivityIndicator } from 'react-native'
import { LoadFailed } from '@/components/load/load-failed'
import { awaitsPeople } from '@/store/device/load/load'
import { useStore } from '@/store/device-store'
import { space, useTheme } from '@/ui/theme'

/** Whether people are still to come. Another load changes that only at its end, or who has no hubs would wait again. */
export function useAwaitsPeople(): boolean {
  const isLoading = useStore(state => state.accessRefreshing)
  const awaits = useStore(awaitsPeople)
  const [awaited, setAwaited] = useState(awaits)
  if (!isLoading && awaited !== awaits) setAwaited(awaits)
  return awaited
}

/** Stands in place of the people until the server has told who they are. */
export function PeopleAwaited() {
  const { c } = useTheme()
  const error = useStore(state => state.error)
  return error === null ? (
    <ActivityIndicator color={c.accent} style={{ paddingVertical: space.xxl }} />
  ) : (
    <LoadFailed error={error} />
  )
}
