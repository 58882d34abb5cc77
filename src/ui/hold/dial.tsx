import { useEffect, useRef } from 'react'
import { StyleSheet, View } from 'react-native'
import { Gesture, GestureDetector } from 'react-native-gesture-handler'
import Animated, {
  Easing,
  ReduceMotion,
  type SharedValue,
  useAnimatedStyle,
  useDerivedValue,
  useSharedValue,
  withDelay,
  withRepeat,
  withSequence,
  withSpring,
  withTiming,
} from 'react-native-reanimated'
import { scheduleOnRN } from 'react-native-worklets'
import { useT } from '@/i18n/i18n'
import { haptics } from '@/platform'
import { LockGlyph } from '../glyphs'
import { Icon, type IconName } from '../icon'
import { EASE_OUT } from '../motion'
import { RingArc } from '../ring-arc'
import { useTheme } from '../theme'
import { DIAL_HOLD_MS, quickTap, teachFill, useSuccessPulse, wiggle } from './hold-motion'

interface DialProps {
  size?: number
  tint: string
  disabled?: boolean
  busy?: boolean
  /** The action: after a full hold, at most once in `DIAL_HOLD_MS`. */
  onComplete(): void
  /** Every touch-down, before anyone knows whether it becomes a hold. */
  onHoldStart?(): void
  /** A quick tap, which does nothing but show how to hold. */
  onTap?(): void
  glyph?: IconName
  /** The name in the spoken label; `actionLabel` replaces the whole label. */
  label?: string
  actionLabel?: string
  /** When the action last succeeded. */
  successAt?: number | null
}

/** Opens doors: the ring fills under the finger, and the action leaves while the finger is still down. */
export function Dial({
  size = 92,
  tint,
  disabled = false,
  busy = false,
  onComplete,
  onHoldStart,
  onTap,
  glyph,
  label,
  actionLabel,
  successAt,
}: DialProps) {
  const { t } = useT()
  const theme = useTheme()
  const { dark, g } = theme
  const active = !disabled && !busy

  const progress = useSharedValue(0)
  const press = useSharedValue(0)
  const burst = useSharedValue(0)
  const teach = useSharedValue(0)
  const shake = useSharedValue(0)
  const completed = useSharedValue(false)
  const lastFireAt = useRef(0)

  const touched = () => {
    haptics.impact('light')
    onHoldStart?.()
  }
  const fire = () => {
    const now = Date.now()
    const since = now - lastFireAt.current
    // Negative when the phone's clock was set back: that must not hold the dial shut until then.
    if (since >= 0 && since < DIAL_HOLD_MS) return
    lastFireAt.current = now
    haptics.impact('light')
    onComplete()
  }
  const tapped = () => {
    haptics.notify('warning')
    onTap?.()
  }

  const hold = Gesture.LongPress()
    .enabled(active)
    .minDuration(DIAL_HOLD_MS)
    .maxDistance(9999)
    .shouldCancelWhenOutside(false)
    .onBegin(() => {
      completed.set(false)
      progress.set(
        withTiming(1, { duration: DIAL_HOLD_MS, easing: Easing.linear, reduceMotion: ReduceMotion.Never }),
      )
      press.set(withTiming(1, { duration: 150, easing: EASE_OUT }))
      scheduleOnRN(touched)
    })
    .onStart(() => {
      completed.set(true)
      burst.set(pop())
      progress.set(withDelay(140, withTiming(0, { duration: 240 })))
      press.set(withSpring(0, RELEASE))
      scheduleOnRN(fire)
    })
    .onFinalize(() => {
      if (completed.get()) return
      progress.set(withTiming(0, { duration: 220, easing: EASE_OUT }))
      press.set(withSpring(0, RELEASE))
    })

  const tap = quickTap(active).onEnd((_, success) => {
    'worklet'
    if (!success) return
    shake.set(wiggle())
    teach.set(teachFill())
    scheduleOnRN(tapped)
  })

  const ring = useDerivedValue(() => Math.max(progress.get(), teach.get()))
  const ringStyle = useAnimatedStyle(() => ({ opacity: ring.get() > 0.02 ? 1 : 0 }))
  const dialStyle = useAnimatedStyle(() => ({
    transform: [{ translateX: shake.get() }, { scale: 1 - 0.06 * press.get() }],
  }))

  const spoken = actionLabel ?? (label ? t('lock.aria', { name: label }) : t('lock.ariaAction'))
  return (
    <GestureDetector gesture={Gesture.Simultaneous(hold, tap)} touchAction="pan-y">
      {/* Not the button itself: in a browser that would lose a mouse that leaves it. */}
      <Animated.View style={dialStyle}>
        <View
          accessible
          role="button"
          aria-label={spoken}
          aria-disabled={disabled}
          aria-busy={busy}
          accessibilityHint={t('lock.ariaHint')}
          accessibilityActions={[{ name: 'activate', label: actionLabel ?? t('lock.ariaAction') }]}
          onAccessibilityAction={() => {
            if (!active) return
            burst.set(pop())
            fire()
          }}
          style={[
            styles.centred,
            {
              width: size,
              height: size,
              borderRadius: size / 2,
              backgroundColor: g.btn,
              borderWidth: 1,
              borderColor: g.border,
              boxShadow: `0px 4px 16px ${dark ? 'rgba(0,0,0,0.40)' : 'rgba(0,0,0,0.10)'}, inset 0px 1px 0px ${g.spec}`,
              opacity: disabled ? 0.45 : 1,
            },
          ]}
        >
          <Animated.View style={[StyleSheet.absoluteFill, styles.centred, styles.untouchable, ringStyle]}>
            <RingArc size={size - 3} stroke={3} color={tint} fraction={ring} />
          </Animated.View>
          <Knob size={Math.round(size * 0.68)} {...{ tint, busy, burst, glyph, successAt }} />
        </View>
      </Animated.View>
    </GestureDetector>
  )
}

const RELEASE = { damping: 14, stiffness: 220, mass: 1 }

function pop() {
  'worklet'
  return withSequence(withTiming(1, { duration: 160, easing: EASE_OUT }), withTiming(0, { duration: 320 }))
}

interface KnobProps extends Pick<DialProps, 'tint' | 'busy' | 'glyph' | 'successAt'> {
  size: number
  burst: SharedValue<number>
}

function Knob({ size, tint, busy, burst, glyph, successAt }: KnobProps) {
  const { okCtl } = useTheme()
  const success = useSuccessPulse(successAt)
  const pulse = useSharedValue(0)

  useEffect(() => {
    const breath = withTiming(1, { duration: 650, easing: Easing.inOut(Easing.quad) })
    // Not -1: that would leave a busy dial looking idle where motion is reduced; so it rests dimmed there.
    pulse.set(busy ? withRepeat(breath, Number.POSITIVE_INFINITY, true) : withTiming(0, { duration: 200 }))
  }, [busy, pulse])

  const knobStyle = useAnimatedStyle(() => ({
    opacity: 1 - 0.45 * pulse.get(),
    transform: [{ scale: 1 + 0.1 * burst.get() }],
  }))
  const shown = useAnimatedStyle(() => ({ opacity: success.get() }))
  const hidden = useAnimatedStyle(() => ({ opacity: 1 - success.get() }))

  const symbol = Math.round(size * 0.46)
  const light = tint === okCtl ? 'rgba(11,122,83,0.45)' : 'rgba(9,104,254,0.45)'
  return (
    <Animated.View
      style={[
        styles.centred,
        {
          width: size,
          height: size,
          borderRadius: size / 2,
          backgroundColor: tint,
          boxShadow: `0px 6px 18px ${light}, inset 0px 1px 0px rgba(255,255,255,0.75)`,
          overflow: 'hidden',
        },
        knobStyle,
      ]}
    >
      <Animated.View style={[StyleSheet.absoluteFill, { backgroundColor: okCtl }, shown]} />
      <Animated.View style={hidden}>
        {glyph ? <Icon name={glyph} size={symbol} color="#FFFFFF" /> : <LockGlyph size={symbol} />}
      </Animated.View>
      <Animated.View style={[StyleSheet.absoluteFill, styles.centred, styles.untouchable, shown]}>
        <Icon name="checkmark" size={symbol} color="#FFFFFF" />
      </Animated.View>
    </Animated.View>
  )
}

const styles = StyleSheet.create({
  centred: { alignItems: 'center', justifyContent: 'center' },
  untouchable: { pointerEvents: 'none' },
})
