import { useEffect } from 'react'
import { StyleSheet } from 'react-native'
import Animated, {
  Easing,
  type SharedValue,
  useAnimatedStyle,
  withRepeat,
  withTiming,
} from 'react-native-reanimated'
import { useT } from '@/i18n/lookup'
import { LockGlyph } from '../glyphs'
import { Icon, type IconName } from '../icon'
import { useRestingValue } from '../motion'
import { inkOn } from '../palette'
import { RingArc } from '../ring-arc'
import { useTheme } from '../theme'
import { HoldArea } from './hold-area'
import { useSuccessPulse } from './hold-motion'
import { type HoldActions, useHold } from './use-hold'

interface DialProps extends HoldActions {
  size?: number
  tint: string
  glyph?: IconName
  /** The name in the spoken label; `actionLabel` replaces the whole label. */
  label?: string
  actionLabel?: string
  /** When the action last succeeded. */
  successAt?: number | null
}

const TIMINGS = { press: 150, full: 140, done: 240, back: 220 }

/** Opens doors: the ring fills under the finger. */
export function Dial({
  size = 92,
  tint,
  glyph,
  label,
  actionLabel,
  successAt,
  disabled = false,
  busy = false,
  ...actions
}: DialProps) {
  const { t } = useT()
  const { dark, g } = useTheme()
  const hold = useHold({
    ...actions,
    disabled,
    busy,
    label: actionLabel ?? (label ? t('lock.aria', { name: label }) : t('lock.ariaAction')),
    actionLabel: actionLabel ?? t('lock.ariaAction'),
    timings: TIMINGS,
  })
  const ring = useAnimatedStyle(() => ({ opacity: hold.fill.get() > 0.02 ? 1 : 0 }))
  return (
    <HoldArea
      hold={hold}
      scaleTo={0.94}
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
      <Animated.View style={[StyleSheet.absoluteFill, styles.centred, styles.untouchable, ring]}>
        <RingArc size={size - 3} stroke={3} color={tint} fraction={hold.fill} />
      </Animated.View>
      <Knob
        size={Math.round(size * 0.68)}
        tint={tint}
        busy={busy}
        glyph={glyph}
        successAt={successAt}
        burst={hold.burst}
      />
    </HoldArea>
  )
}

interface KnobProps extends Pick<DialProps, 'tint' | 'busy' | 'glyph' | 'successAt'> {
  size: number
  burst: SharedValue<number>
}

function Knob({ size, tint, busy, burst, glyph, successAt }: KnobProps) {
  const { okCtl } = useTheme()
  const success = useSuccessPulse(successAt)
  const pulse = useRestingValue(0)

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
  const ink = inkOn(tint)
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
        {glyph ? <Icon name={glyph} size={symbol} color={ink} /> : <LockGlyph size={symbol} color={ink} />}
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
