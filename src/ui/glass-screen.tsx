import { type ComponentProps, type ReactNode, useRef } from 'react'
import {
  type LayoutChangeEvent,
  type NativeScrollEvent,
  type NativeSyntheticEvent,
  ScrollView,
  type StyleProp,
  View,
  type ViewStyle,
} from 'react-native'
import { useInsets } from '@/platform'
import { ScreenFrame } from './screen-frame'
import { GLASS_TAB_CLEARANCE } from './tab-bar-size'
import { space } from './theme'

interface GlassScreenProps {
  scroll?: boolean
  /** The page ends above the floating tab bar. */
  tabBar?: boolean
  pad?: boolean
  contentStyle?: StyleProp<ViewStyle>
  refreshControl?: ComponentProps<typeof ScrollView>['refreshControl']
  /** Asks for more content, once each time its end comes near. */
  onEndReached?(): void
  style?: StyleProp<ViewStyle>
  children?: ReactNode
}

/** The frame of the tab pages. */
export function GlassScreen({
  scroll = true,
  tabBar = false,
  pad = true,
  contentStyle,
  refreshControl,
  onEndReached,
  style,
  children,
}: GlassScreenProps) {
  const { bottom } = useInsets()
  const endReached = useEndReached(onEndReached)
  const content: StyleProp<ViewStyle> = [
    { paddingBottom: bottom + (tabBar ? GLASS_TAB_CLEARANCE + space.md : space.xl) },
    pad && { paddingHorizontal: space.lg },
    contentStyle,
  ]
  return (
    <ScreenFrame pageStyle={style}>
      {scroll ? (
        <ScrollView
          {...(onEndReached && endReached)}
          refreshControl={refreshControl}
          showsVerticalScrollIndicator={false}
          scrollEventThrottle={64}
          keyboardShouldPersistTaps="handled"
          contentContainerStyle={[{ paddingTop: space.md }, content]}
        >
          {children}
        </ScrollView>
      ) : (
        <View style={[{ flex: 1 }, content]}>{children}</View>
      )}
    </ScreenFrame>
  )
}

const END_ZONE = 400

function useEndReached(onEndReached?: () => void) {
  const seen = useRef({ atEnd: false, viewport: 0, content: 0 }).current

  const arrive = (near: boolean) => {
    if (near && !seen.atEnd) onEndReached?.()
    seen.atEnd = near
  }
  /** Content that fits never scrolls, but may have more to come. */
  const measure = (sizes: { viewport?: number; content?: number }) => {
    Object.assign(seen, sizes)
    if (seen.viewport > 0 && seen.content > 0 && seen.content <= seen.viewport) arrive(true)
  }
  return {
    onLayout: (event: LayoutChangeEvent) => measure({ viewport: event.nativeEvent.layout.height }),
    onContentSizeChange: (_width: number, height: number) => measure({ content: height }),
    onScroll: ({ nativeEvent }: NativeSyntheticEvent<NativeScrollEvent>) =>
      arrive(nativeEvent.contentOffset.y + seen.viewport >= nativeEvent.contentSize.height - END_ZONE),
  }
}
