import { ActivityIndicator } from 'react-native'
import { LoadFailed } from '@/components/load/load-failed'
import { awaitsPeople } from '@/store/device/load/load'
import { useStore } from '@/store/device-store'
import { space, useTheme } from '@/ui/theme'

export const useAwaitsPeople = () => useStore(awaitsPeople)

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
