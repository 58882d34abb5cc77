import { useEffect, useRef } from 'react'
import { StyleSheet, Text, View } from 'react-native'
import Animated, {
  Easing,
  ReduceMotion,
  type SharedValue,
  useAnimatedStyle,
  useSharedValue,
  withDelay,
  withTiming,
} from 'react-native-reanimated'
import { BrandMark } from '@/components/brand-mark'
import { display, nativeSplash } from '@/platform'
import { fontFamily } from '@/ui/theme'

export const SPLASH_BG = '#0A5CE8'
const MARK = 200
/** Puts the mark where the native splash has drawn it: in the middle of the screen. Counts on words of fixed size. */
const START_OFFSET = 53

const SETTLE = Easing.bezier(0.16, 0.9, 0.22, 1)
const SPREAD = Easing.bezier(0.2, 0.7, 0.3, 1)

/** The brand mark of the native splash moves up, sends out a ring and gets its name, then the first page shows. */
export function SplashOverlay({ onDone }: { onDone: () => void }) {
  const offset = useSharedValue(START_OFFSET)
  const ring = useSharedValue(0)
  const words = useSharedValue(0)
  const opacity = useSharedValue(1)
  const end = useRef<ReturnType<typeof setTimeout>>(undefined)
  useEffect(() => () => clearTimeout(end.current), [])

  function start() {
    if (end.current !== undefined) return
    nativeSplash.hide()
    if (display.reduceMotion()) {
      offset.set(0)
      words.set(1)
      opacity.set(animated(0, 120, 200))
      end.current = setTimeout(onDone, 320)
    } else {
      offset.set(animated(0, 60, 420, SETTLE))
      ring.set(animated(1, 180, 520, SPREAD))
      words.set(animated(1, 240, 380, SETTLE))
      opacity.set(animated(0, 760, 280))
      end.current = setTimeout(onDone, 1040)
    }
  }

  const fading = useAnimatedStyle(() => ({ opacity: opacity.get() }))
  const rising = useAnimatedStyle(() => ({ transform: [{ translateY: offset.get() }] }))
  const spreading = useAnimatedStyle(() => ({
    opacity: (1 - ring.get()) * 0.7,
    transform: [{ scale: 0.15 + 0.85 * ring.get() }],
  }))
  const persian = useWordStyle(words, 0)
  const latin = useWordStyle(words, 0.26)

  return (
    <Animated.View onLayout={start} style={[styles.overlay, fading]}>
      <Animated.View style={[styles.column, rising]}>
        <View>
          <BrandMark size={MARK} color="#fff" />
          <Animated.View style={[styles.ring, spreading]} />
        </View>
        <Animated.View style={persian}>
          <Text allowFontScaling={false} style={styles.persian}>
            زیمی
          </Text>
        </Animated.View>
        <Animated.View style={latin}>
          <Text allowFontScaling={false} style={styles.latin}>
            ZEMI
          </Text>
        </Animated.View>
      </Animated.View>
    </Animated.View>
  )
}

/** The fade belongs to the start also where the phone asks for less motion. */
const animated = (to: number, delay: number, duration: number, easing?: typeof SETTLE) =>
  withDelay(
    delay,
    withTiming(to, { duration, ...(easing && { easing }), reduceMotion: ReduceMotion.Never }),
    ReduceMotion.Never,
  )

/** A word that appears while the shared progress runs from `from` to 1. */
const useWordStyle = (progress: SharedValue<number>, from: number) =>
  useAnimatedStyle(() => {
    const shown = Math.max(0, (progress.get() - from) / (1 - from))
    return { opacity: shown, transform: [{ translateY: (1 - shown) * 14 }] }
  })

const styles = StyleSheet.create({
  overlay: {
    ...StyleSheet.absoluteFill,
    backgroundColor: SPLASH_BG,
    alignItems: 'center',
    justifyContent: 'center',
  },
  column: { alignItems: 'center' },
  ring: {
    position: 'absolute',
    left: 36.5234375,
    top: 132.8125,
    width: 71.875,
    height: 71.875,
    borderRadius: 36,
    borderWidth: 1.5,
    borderColor: '#fff',
  },
  persian: {
    marginTop: 32,
    fontFamily: fontFamily.faExtraBold,
    fontSize: 40,
    lineHeight: 48,
    color: '#fff',
  },
  latin: {
    marginTop: 10,
    // As much as the spacing adds behind the last letter.
    marginLeft: 4.5,
    fontFamily: fontFamily.display,
    fontSize: 12,
    lineHeight: 16,
    letterSpacing: 4.5,
    color: 'rgba(255,255,255,0.72)',
  },
})
