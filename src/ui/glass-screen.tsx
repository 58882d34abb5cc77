import type { ComponentProps, ReactNode } from 'react'
import { ScrollView, type StyleProp, View, type ViewStyle } from 'react-native'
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
  style,
  children,
}: GlassScreenProps) {
  const { bottom } = useInsets()
  const content: StyleProp<ViewStyle> = [
    { paddingBottom: bottom + (tabBar ? GLASS_TAB_CLEARANCE + space.md : space.xl) },
    pad && { paddingHorizontal: space.lg },
    contentStyle,
  ]
  return (
    <ScreenFrame pageStyle={style}>
      {scroll ? (
        <ScrollView
          refreshControl={refreshControl}
          showsVerticalScrollIndicator={false}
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
