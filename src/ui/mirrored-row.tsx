import { Children, type ComponentType, cloneElement, Fragment, isValidElement, type ReactNode } from 'react'
import {
  type PressableStateCallbackType,
  type StyleProp,
  StyleSheet,
  View,
  type ViewProps,
  type ViewStyle,
} from 'react-native'
import { useT } from '@/i18n/lookup'
import { facts } from '@/platform'

interface MirroredRowProps extends ViewProps {
  /** Such as a card. */
  as?: ComponentType<ViewProps>
}

/**
 * A row that begins where a line of the language does, also for a screen reader: Android sorts what stands side by side
 * by the direction of the view around it. What stands in the row is laid out as anywhere else. So a child that holds
 * texts or a row of its own has to take a `style`. On a phone the row swaps its own left and right corners.
 */
export function MirroredRow({ as: Box = View, style, children, ...view }: MirroredRowProps) {
  const { rowStyle, inRow } = useMirroredRow()
  return (
    // Without a native view of its own the row would have no direction.
    <Box collapsable={false} {...view} style={rowStyle(style)}>
      {inRow(children)}
    </Box>
  )
}

/** The same for a row that is more than a view, such as a button. */
export function useMirroredRow() {
  const { isRTL } = useT()
  const direction = isRTL ? styles.rtl : styles.ltr
  return { rowStyle: (style: StyleProp<ViewStyle>) => [styles.row, style, direction], inRow }
}

const styles = StyleSheet.create({
  row: { flexDirection: 'row' },
  ltr: { direction: 'ltr' },
  rtl: { direction: 'rtl' },
})
const layout = facts.layoutIsRtl ? styles.rtl : styles.ltr

function inRow(children: ReactNode): ReactNode {
  return Children.map(children, child => {
    if (!isValidElement<{ style?: unknown; children?: ReactNode }>(child)) return child
    const { style, children } = child.props
    if (child.type === Fragment) return cloneElement(child, undefined, inRow(children))
    return cloneElement(child, {
      style:
        typeof style === 'function'
          ? (state: PressableStateCallbackType) => [style(state), layout]
          : [style, layout],
    })
  })
}
