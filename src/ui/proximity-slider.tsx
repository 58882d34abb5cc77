import { useEffect, useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { Gesture, GestureDetector } from 'react-native-gesture-handler'
import Animated, {
  useAnimatedReaction,
  useAnimatedStyle,
  useSharedValue,
  withSpring,
  withTiming,
} from 'react-native-reanimated'
import { scheduleOnRN } from 'react-native-worklets'
import { useRowDir } from '@/i18n/direction'
import { haptics } from '@/platform'
import { AppText } from './app-text'
import { MirroredRow } from './mirrored-row'
import { EASE_OUT } from './motion'
import { useTheme } from './theme'

interface ProximitySliderProps<T> {
  /** At least two, from the start of the track to its end. */
  stops: readonly T[]
  value: T
  onChange(value: T): void
  startLabel: string
  endLabel: string
}

const KNOB = 24
const tick = () => haptics.selection()

export function ProximitySlider<T>({
  stops,
  value,
  onChange,
  startLabel,
  endLabel,
}: ProximitySliderProps<T>) {
  const { dark, c } = useTheme()
  const mirrored = useRowDir() === 'row-reverse'
  const side = mirrored ? -1 : 1
  const [length, setLength] = useState(0)
  const span = Math.max(0, length - KNOB)

  const last = stops.length - 1
  const chosen = stops.indexOf(value)
  const index = chosen < 0 ? Math.round(last / 2) : chosen

  /** Where the knob is: 0 at the start of the track, 1 at its end. */
  const pos = useSharedValue(index / last)
  const dragging = useSharedValue(false)
  const start = useSharedValue({ pos: 0, x: 0 })

  useEffect(() => {
    if (!dragging.get()) pos.set(withTiming(index / last, { duration: 180, easing: EASE_OUT }))
  }, [index, last, pos, dragging])

  // A hidden tab never hears of the finger's end.
  useEffect(() => () => dragging.set(false), [dragging])

  useAnimatedReaction(
    () => Math.round(pos.get() * last),
    (detent, before) => {
      if (dragging.get() && before !== null && detent !== before) scheduleOnRN(tick)
    },
    [last],
  )

  const choose = (at: number) => onChange(stops[at]!)

  const drag = Gesture.Pan()
    .activeOffsetX([-4, 4])
    .failOffsetY([-12, 12])
    .onBegin(({ absoluteX }) => {
      dragging.set(true)
      start.set({ pos: pos.get(), x: absoluteX })
    })
    .onUpdate(({ absoluteX }) => {
      if (span === 0) return
      const { pos: from, x } = start.get()
      pos.set(Math.min(1, Math.max(0, from + (side * (absoluteX - x)) / span)))
    })
    // Every touch ends here, also one that never became a drag or that the page took to scroll: that changes nothing.
    .onFinalize((_, success) => {
      dragging.set(false)
      const detent = Math.round((success ? pos.get() : start.get().pos) * last)
      pos.set(withSpring(detent / last, { duration: 300, dampingRatio: 0.85 }))
      if (success) scheduleOnRN(choose, detent)
    })

  const fill = useAnimatedStyle(() => ({ width: pos.get() * span + KNOB / 2 }))
  const knob = useAnimatedStyle(() => ({
    transform: [{ translateX: side * pos.get() * span }, { scale: dragging.get() ? 1.12 : 1 }],
  }))
  const atStart = mirrored ? styles.right : styles.left
  const label = { variant: 'caption', color: c.textFaint, style: { fontSize: 11.5 } } as const
  return (
    <View>
      <GestureDetector gesture={drag} touchAction="pan-y">
        <View
          accessible
          role="slider"
          aria-label={`${startLabel} – ${endLabel}`}
          aria-valuemin={0}
          aria-valuemax={last}
          aria-valuenow={index}
          accessibilityActions={[{ name: 'increment' }, { name: 'decrement' }]}
          onAccessibilityAction={({ nativeEvent }) => {
            const at = index + (nativeEvent.actionName === 'increment' ? 1 : -1)
            if (at >= 0 && at <= last) choose(at)
          }}
          onLayout={event => setLength(event.nativeEvent.layout.width)}
          style={styles.area}
        >
          <View
            style={[
              styles.bar,
              { backgroundColor: dark ? 'rgba(255,255,255,0.14)' : 'rgba(16,32,64,0.10)' },
              styles.track,
            ]}
          />
          <Animated.View style={[styles.bar, { backgroundColor: c.accent }, atStart, fill]} />
          <Animated.View
            style={[
              styles.knob,
              { borderColor: dark ? 'rgba(255,255,255,0.24)' : 'rgba(16,32,64,0.10)' },
              atStart,
              knob,
            ]}
          />
        </View>
      </GestureDetector>
      <MirroredRow style={styles.labels}>
        <AppText {...label}>{startLabel}</AppText>
        <AppText {...label}>{endLabel}</AppText>
      </MirroredRow>
    </View>
  )
}

const HEIGHT = 34

const styles = StyleSheet.create({
  area: { height: HEIGHT },
  bar: { position: 'absolute', top: (HEIGHT - 6) / 2, height: 6, borderRadius: 3 },
  left: { left: 0 },
  right: { right: 0 },
  track: { left: 0, right: 0 },
  knob: {
    position: 'absolute',
    top: (HEIGHT - KNOB) / 2,
    width: KNOB,
    height: KNOB,
    borderRadius: KNOB / 2,
    borderWidth: 1,
    backgroundColor: '#FFFFFF',
    boxShadow: '0px 2px 6px rgba(0,0,0,0.18)',
  },
  labels: { marginTop: 2, justifyContent: 'space-between' },
})
