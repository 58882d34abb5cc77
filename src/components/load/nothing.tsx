import { ActivityIndicator, View } from 'react-native'
import { useStore } from '@/store/device-store'
import { AppText } from '@/ui/app-text'
import { space, useTheme } from '@/ui/theme'
import { LoadFailed } from './load-failed'
import { useLoadTold } from './use-load-told'

interface NothingProps {
  text: string
  /** There is no need to wait for a load. */
  isKnown?: boolean
}

/** Stands where a page has nothing to show. Only a load that has told so proves that there is nothing. */
export function Nothing({ text, isKnown = false }: NothingProps) {
  const { c } = useTheme()
  const isTold = useLoadTold()
  const error = useStore(state => state.error)
  return (
    <View style={{ paddingVertical: space.xxxl }}>
      {isKnown || isTold ? (
        <AppText color={c.textDim} center>
          {text}
        </AppText>
      ) : error !== null ? (
        <LoadFailed error={error} />
      ) : (
        <ActivityIndicator color={c.accent} />
      )}
    </View>
  )
}
