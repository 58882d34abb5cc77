import { type ReactNode, useState } from 'react'
import { ScrollView, type StyleProp, StyleSheet, View, type ViewStyle } from 'react-native'
import { splitStyle } from '../split-style'

/** What a caller's style says of the content, and not of the panel around it. */
const WITHIN: readonly (keyof ViewStyle)[] = [
  'padding',
  'paddingHorizontal',
  'paddingVertical',
  'paddingTop',
  'paddingBottom',
  'paddingLeft',
  'paddingRight',
  'gap',
  'rowGap',
  'columnGap',
  'flexDirection',
  'flexWrap',
  'alignItems',
  'justifyContent',
]

export function splitOverlayStyle(style: StyleProp<ViewStyle>) {
  const { outer: content, inner: panel } = splitStyle(style, WITHIN)
  return { content, panel }
}

/** Notices when the content is higher than the room that the screen leaves. */
export function useOverflow() {
  const [room, setRoom] = useState(Number.POSITIVE_INFINITY)
  const [need, setNeed] = useState(0)
  return { overflows: need > room + 1, setRoom, setNeed }
}

interface OverlayContentProps {
  /** False for content that has a scrolling area of its own. */
  scroll: boolean
  style: StyleProp<ViewStyle>
  overflow?: ReturnType<typeof useOverflow>
  children: ReactNode
}

/** As high as it needs, and scrolling where the screen has less. */
export function OverlayContent({ scroll, style, overflow, children }: OverlayContentProps) {
  if (!scroll) return <View style={[styles.shrinking, style]}>{children}</View>
  return (
    <ScrollView
      keyboardShouldPersistTaps="handled"
      bounces={false}
      onLayout={event => overflow?.setRoom(event.nativeEvent.layout.height)}
      onContentSizeChange={(_, height) => overflow?.setNeed(height)}
      style={styles.shrinking}
      contentContainerStyle={style}
    >
      {children}
    </ScrollView>
  )
}

const styles = StyleSheet.create({ shrinking: { flexGrow: 0, flexShrink: 1 } })
