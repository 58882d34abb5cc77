import type { ComponentProps, ReactNode, Ref } from 'react'
import {
  ScrollView,
  type ScrollViewInstance,
  type StyleProp,
  View,
  type ViewProps,
  type ViewStyle,
} from 'react-native'
import { useInsets } from '@/platform'
import { ScreenFrame } from './screen-frame'
import { space } from './theme'

interface ScreenProps extends ViewProps {
  scroll?: boolean
  pad?: boolean
  contentStyle?: StyleProp<ViewStyle>
  refreshControl?: ComponentProps<typeof ScrollView>['refreshControl']
  scrollRef?: Ref<ScrollViewInstance>
  children?: ReactNode
}

/** The plain page of forms and set-up steps; the tab pages stand on `GlassScreen`. */
export function Screen({
  scroll = true,
  pad = true,
  contentStyle,
  refreshControl,
  scrollRef,
  children,
  ...area
}: ScreenProps) {
  const { bottom } = useInsets()
  const sides = pad && { paddingHorizontal: space.lg }
  return (
    <ScreenFrame {...area}>
      {scroll ? (
        <ScrollView
          ref={scrollRef}
          refreshControl={refreshControl}
          showsVerticalScrollIndicator={false}
          keyboardShouldPersistTaps="handled"
          contentContainerStyle={[
            { paddingTop: space.md, paddingBottom: bottom + space.xl },
            sides,
            contentStyle,
          ]}
        >
          {children}
        </ScrollView>
      ) : (
        <View style={[{ flex: 1, paddingBottom: bottom }, sides, contentStyle]}>{children}</View>
      )}
    </ScreenFrame>
  )
}
