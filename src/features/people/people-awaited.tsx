import { ActivityIndicator } from 'react-native'
import { LoadFailed } from '@/components/load/load-failed'
import { useLoadError } from '@/components/load/use-load-error'
import { useStore } from '@/store/device-store'
import { useAwaitsHouses } from '@/store/house-store'
import { space, useTheme } from '@/ui/theme'

/** Until the server has told who has access, and to which houses, nobody may be said to have none. */
export function useAwaitsPeople(): boolean {
  const hubsTold = useStore(state => state.hubsTold)
  return useAwaitsHouses() || !hubsTold
}

/** Stands in place of the people until the server has told who they are. */
export function PeopleAwaited() {
  const { c } = useTheme()
  const error = useLoadError()
  return error === null ? (
    <ActivityIndicator color={c.accent} style={{ paddingVertical: space.xxl }} />
  ) : (
    <LoadFailed error={error} />
  )
}
