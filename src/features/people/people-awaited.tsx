import { ActivityIndicator } from 'react-native'
import { LoadFailed } from '@/components/load/load-failed'
import { useLoadError } from '@/components/load/use-load-error'
import { space, useTheme } from '@/ui/theme'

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
