import { type DimensionValue, type StyleProp, View, type ViewStyle } from 'react-native'
import Animated, { useAnimatedStyle } from 'react-native-reanimated'
import { useT } from '@/i18n/lookup'
import { useBreath } from './motion'
import { radius, space, useTheme } from './theme'

interface SkeletonProps {
  width?: DimensionValue
  height: number
  style?: StyleProp<ViewStyle>
}

/** Holds the place of something that is still loading. */
export function Skeleton({ width = '100%', height, style }: SkeletonProps) {
  const { dark, c, g } = useTheme()
  const opacity = useBreath(0.6, 1, 750)
  const pulse = useAnimatedStyle(() => ({ opacity: opacity.get() }))
  return (
    <Animated.View
      aria-hidden
      style={[
        // White glass on a white card would be an empty card.
        { width, height, borderRadius: radius.field, backgroundColor: dark ? g.btn : c.surface3 },
        pulse,
        style,
      ]}
    />
  )
}

export function LockCardSkeleton() {
  const { g } = useTheme()
  const { isRTL } = useT()
  const line = { alignSelf: isRTL ? 'flex-end' : 'flex-start' } as const
  return (
    <View
      style={{
        padding: space.xl,
        marginBottom: space.lg,
        borderRadius: radius.card,
        borderWidth: 1,
        borderColor: g.border,
        backgroundColor: g.card,
      }}
    >
      <Skeleton width="55%" height={18} style={line} />
      <Skeleton width="35%" height={12} style={[line, { marginTop: space.sm }]} />
      <Skeleton
        width={128}
        height={128}
        style={{ borderRadius: 64, marginTop: space.xxl, alignSelf: 'center' }}
      />
    </View>
  )
}
