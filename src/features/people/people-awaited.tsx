import { ActivityIndicator } from 'react-native'
import { LoadFailed } from '@/components/load/load-failed'
import { useStore } from '@/store/device-store'
import { space, useTheme } from '@/ui/theme'

/** Until the server has told who has access, nobody may be said to have none. */
export const useAwaitsPeople = () => useStore(({ hubsTold }) => !hubsTold)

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
