import type { ReactNode } from 'react'
import { type LayoutChangeEvent, type StyleProp, StyleSheet, View, type ViewStyle } from 'react-native'
import { Gesture, GestureDetector } from 'react-native-gesture-handler'
import Animated, {
  type AnimatedRef,
  measure,
  type SharedValue,
  useAnimatedStyle,
  useSharedValue,
  withSpring,
} from 'react-native-reanimated'
import { scheduleOnRN } from 'react-native-worklets'
import { useT } from '@/i18n/lookup'
import { haptics } from '@/platform'
import { DIAL_HOLD_MS } from '@/ui/hold/hold-motion'
import { isDown } from '@/ui/hold/use-hold'
import { glow, useTheme } from '@/ui/theme'
import { type Frame, moveTo, NONE, nearestSlot } from './order'

/** Longer than the hold that opens a door: whoever holds a tile's control opens it, whoever holds the tile arranges. */
export const ARRANGE_HOLD_MS = DIAL_HOLD_MS + 150
const ARRANGING_HOLD_MS = 140

const SPRING = { damping: 18, stiffness: 220, mass: 0.8 }

interface SortableItemProps {
  /** What a screen reader says of it while it can be moved. */
  name: string
  /** Its place in the layout. */
  index: number
  arranging: boolean
  /** Where the items are laid out. */
  slots: SharedValue<(Frame | undefined)[]>
  /** For each item its position in the order, which is the slot where it shows. */
  positions: SharedValue<number[]>
  /** The index of the lifted item. */
  active: SharedValue<number>
  container: AnimatedRef<Animated.View>
  /** Where on the page the container was at the lift, and how far it has gone down since. */
  liftedAt: SharedValue<number>
  pushed: SharedValue<number>
  vertical: boolean
  onLift(): void
  onDrop(positions: number[]): void
  onNudge(step: -1 | 1): void
  style?: StyleProp<ViewStyle>
  children: ReactNode
}

export function SortableItem({
  name,
  index,
  arranging,
  slots,
  positions,
  active,
  container,
  liftedAt,
  pushed,
  vertical,
  onLift,
  onDrop,
  onNudge,
  style,
  children,
}: SortableItemProps) {
  const { dark, c } = useTheme()
  const { t } = useT()
  /** Where the item was lifted, and how far the finger has taken it. */
  const start = useSharedValue({ x: 0, y: 0 })
  const drag = useSharedValue({ x: 0, y: 0 })

  const lifted = () => {
    if (arranging) haptics.impact('light')
    onLift()
  }
  const tick = () => haptics.impact('light')

  const pan = Gesture.Pan()
    .activateAfterLongPress(arranging ? ARRANGING_HOLD_MS : ARRANGE_HOLD_MS)
    // Two fingers on a tile's control end its hold: they don't mean the tile either.
    .maxPointers(arranging ? 10 : 1)
    .onStart(() => {
      // Nor does a second finger beside the one that opens a door.
      if (isDown.get()) return
      const slot = slots.get()[positions.get()[index] ?? index]
      start.set({ x: slot?.x ?? 0, y: slot?.y ?? 0 })
      drag.set({ x: 0, y: 0 })
      liftedAt.set(measure(container)?.pageY ?? 0)
      pushed.set(0)
      active.set(index)
      scheduleOnRN(lifted)
    })
    .onUpdate(({ translationX, translationY }) => {
      if (active.get() !== index) return
      drag.set({ x: translationX, y: translationY })
      const own = slots.get()[index]
      if (!own) return
      const target = nearestSlot(
        slots.get(),
        start.get().x + drag.get().x + own.width / 2,
        start.get().y + drag.get().y - pushed.get() + own.height / 2,
      )
      if (target === undefined || target === positions.get()[index]) return
      positions.set(moveTo(positions.get(), index, target))
      scheduleOnRN(tick)
    })
    .onFinalize(() => {
      if (active.get() !== index) return
      active.set(NONE)
      scheduleOnRN(onDrop, positions.get())
    })

  const placed = useAnimatedStyle(() => {
    const own = slots.get()[index]
    if (active.get() === index) {
      // What appears above the items when arranging begins pushes them down. The lifted one stays under the finger.
      const y = start.get().y + drag.get().y - pushed.get()
      return {
        zIndex: 10,
        transform: [
          { translateX: start.get().x - (own?.x ?? 0) + drag.get().x },
          { translateY: y - (own?.y ?? 0) },
          { scale: withSpring(1.04, SPRING) },
        ],
      }
    }
    const slot = slots.get()[positions.get()[index] ?? index]
    return {
      zIndex: 0,
      transform: [
        { translateX: withSpring(own && slot ? slot.x - own.x : 0, SPRING) },
        { translateY: withSpring(own && slot ? slot.y - own.y : 0, SPRING) },
        { scale: withSpring(1, SPRING) },
      ],
    }
  })
  /** Glass would mix the lifted item with what it passes over. */
  const plate = useAnimatedStyle(() => ({ opacity: active.get() === index ? 1 : 0 }))

  const layout = ({ nativeEvent }: LayoutChangeEvent) => {
    const { x, y, width, height } = nativeEvent.layout
    slots.modify(frames => {
      'worklet'
      frames[index] = { x, y, width, height }
      return frames
    })
  }

  return (
    <Animated.View
      onLayout={layout}
      style={[style, placed]}
      {...(arranging && {
        accessible: true,
        role: 'group',
        'aria-label': name,
        accessibilityHint: t('home.arrangeHint'),
        accessibilityActions: [
          { name: 'moveUp', label: t('home.moveEarlier') },
          { name: 'moveDown', label: t('home.moveLater') },
        ],
        onAccessibilityAction: ({ nativeEvent }) => onNudge(nativeEvent.actionName === 'moveUp' ? -1 : 1),
      })}
    >
      {/* Inside: in browsers the detector's own element would hide from the box where its container is. */}
      <GestureDetector gesture={pan} touchAction={arranging ? 'none' : 'pan-y'}>
        <View style={styles.fill}>
          <Animated.View
            style={[
              StyleSheet.absoluteFill,
              { borderRadius: vertical ? 14 : 22, backgroundColor: c.surface },
              glow(c.accent, 26, dark ? 0.5 : 0.3),
              plate,
            ]}
          />
          <View style={[styles.fill, arranging && styles.untouchable]} aria-hidden={arranging}>
            {children}
          </View>
        </View>
      </GestureDetector>
    </Animated.View>
  )
}

const styles = StyleSheet.create({
  fill: { flexGrow: 1 },
  untouchable: { pointerEvents: 'none' },
})
