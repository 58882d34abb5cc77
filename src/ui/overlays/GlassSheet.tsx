import { type ReactNode, useEffect, useState } from 'react'
import {
  KeyboardAvoidingView,
  Pressable,
  type StyleProp,
  StyleSheet,
  useWindowDimensions,
  View,
  type ViewStyle,
} from 'react-native'
import { Gesture, GestureDetector } from 'react-native-gesture-handler'
import Animated, { type SharedValue, useAnimatedStyle, withSpring, withTiming } from 'react-native-reanimated'
import { scheduleOnRN } from 'react-native-worklets'
import { useT } from '@/i18n/lookup'
import { useBackPress } from '@/navigation/back-press'
import { useInFront } from '@/navigation/in-front'
import { useInsets } from '@/platform'
import { AppText } from '../app-text'
import { GlassBackdrop, useGlassFill } from '../backdrop/glass-backdrop'
import { Icon } from '../icon'
import { MirroredRow } from '../mirrored-row'
import { useReduceMotion, useRestingValue } from '../motion'
import { PressableScale } from '../pressable-scale'
import { useScreenReaderInside } from '../screen-reader-focus'
import { TapShield, useCoversPage } from '../settled'
import { frostedSurface, glassWell, motion, radius, SQUARE_BOTTOM, space, useTheme } from '../theme'
import { OverlayContent, splitOverlayStyle, useOverflow } from './overlay-content'
import { useHostPortal } from './sheet-host'
import { SystemModal } from './system-modal'

export { SheetHost, useHostPortal } from './sheet-host'

const CLOSE_MS = 200
/** A close whose animation never reports its end is over after this. */
const CLOSE_TIMEOUT_MS = 500
const CORNER = 28

interface GlassSheetProps {
  visible: boolean
  /** Asked by scrim, close button, drag and back button; the sheet never hides itself. */
  onClose(): void
  title?: string
  subtitle?: string
  /** For the title, and as many for what stands below it; 1 unless given. */
  headerLines?: number
  dismissOnDrag?: boolean
  /** False for content that scrolls by itself, such as a long list. */
  scroll?: boolean
  style?: StyleProp<ViewStyle>
  children?: ReactNode
}

/** Slides up from the bottom of its page; while another page covers that one, it is away. */
export function GlassSheet(props: GlassSheetProps) {
  const { onClose } = props
  const inFront = useInFront()
  const visible = props.visible && inFront
  useCoversPage(visible)
  const { mounted, settled, place } = useSlide(visible)
  useBackPress(mounted && inFront, onClose)

  const body = mounted ? (
    <SheetBody {...props} visible={visible} inFront={inFront} settled={settled} place={place} />
  ) : null
  const hosted = useHostPortal(body)
  if (hosted || !mounted) return null
  return <SystemModal onRequestClose={onClose}>{body}</SystemModal>
}

interface SheetPlace {
  /** 0 below the screen, 1 at rest. */
  slide: SharedValue<number>
  scrim: SharedValue<number>
  drag: SharedValue<number>
}

/** Keeps a sheet mounted until it has slid out. */
function useSlide(visible: boolean) {
  const reduced = useReduceMotion()
  const [mounted, setMounted] = useState(visible)
  const [settled, setSettled] = useState(false)
  const slide = useRestingValue(0)
  const scrim = useRestingValue(0)
  const drag = useRestingValue(0)
  if (visible && !mounted) setMounted(true)

  useEffect(() => {
    if (visible && mounted) {
      drag.set(0)
      if (reduced) {
        scrim.set(1)
        slide.set(1)
        setSettled(true)
        return
      }
      scrim.set(withTiming(1, { duration: motion.fast }))
      slide.set(
        withSpring(1, { ...motion.spring, overshootClamping: true }, finished => {
          if (finished) scheduleOnRN(setSettled, true)
        }),
      )
      return
    }
    setSettled(false)
    if (!mounted) return
    if (reduced) {
      for (const value of [scrim, slide, drag]) value.set(0)
      setMounted(false)
      return
    }
    const out = { duration: CLOSE_MS }
    scrim.set(withTiming(0, out))
    drag.set(withTiming(0, out))
    slide.set(
      withTiming(0, out, finished => {
        if (finished) scheduleOnRN(setMounted, false)
      }),
    )
    const timeout = setTimeout(setMounted, CLOSE_TIMEOUT_MS, false)
    return () => clearTimeout(timeout)
  }, [visible, mounted, reduced, slide, scrim, drag])

  return { mounted, settled, place: { slide, scrim, drag } }
}

interface SheetBodyProps extends GlassSheetProps {
  inFront: boolean
  /** At rest after it has slid in. */
  settled: boolean
  place: SheetPlace
}

function SheetBody({
  visible,
  onClose,
  title,
  subtitle,
  headerLines = 1,
  dismissOnDrag = true,
  scroll = true,
  style,
  children,
  inFront,
  settled,
  place: { slide, scrim, drag },
}: SheetBodyProps) {
  const theme = useTheme()
  const { g } = theme
  const { t } = useT()
  const { top, bottom } = useInsets()
  const fill = useGlassFill(theme, 'bar')
  const travel = useWindowDimensions().height + space.xxxl

  const scrimStyle = useAnimatedStyle(() => ({ opacity: scrim.get() }))
  const panelStyle = useAnimatedStyle(() => ({
    transform: [{ translateY: Math.max(0, (1 - slide.get()) * travel) + drag.get() }],
  }))
  const overflow = useOverflow()
  const liveBlur = visible && settled
  const panelRef = useScreenReaderInside(settled, () => inFront)
  const { content, panel } = splitOverlayStyle(style)
  // Where the content scrolls, a finger on it means that, and only the head takes the sheet down.
  const contentScrolls = overflow.overflows || !scroll

  return (
    <KeyboardAvoidingView
      behavior="padding"
      style={[styles.layer, { paddingTop: top }, !visible && styles.untouchable]}
    >
      <Animated.View style={[StyleSheet.absoluteFill, { backgroundColor: g.scrim }, scrimStyle]}>
        <Pressable role="button" aria-label={t('common.close')} onPress={onClose} style={styles.fill} />
      </Animated.View>
      <GestureDetector gesture={dragDown(dismissOnDrag && !contentScrolls, drag, onClose)}>
        <Animated.View
          ref={panelRef}
          role="dialog"
          aria-modal
          tabIndex={-1}
          aria-label={title}
          style={[
            frostedSurface(theme, CORNER, liveBlur ? fill : g.bar, { lift: 'up' }),
            styles.panel,
            panelStyle,
            panel,
          ]}
        >
          {liveBlur && (
            <GlassBackdrop
              intensity="sheet"
              radius={CORNER}
              level3
              // As dense as while it slides: small grey text has to be read over a coloured button.
              style={{ ...SQUARE_BOTTOM, backgroundColor: g.bar }}
            />
          )}
          <View style={[styles.highlight, { backgroundColor: g.specInner }]} />
          <GestureDetector gesture={dragDown(dismissOnDrag && contentScrolls, drag, onClose)}>
            <View style={styles.head} collapsable={false}>
              <View style={[styles.handle, { backgroundColor: g.rim }]} />
              {title !== undefined && (
                <SheetHeader title={title} subtitle={subtitle} lines={headerLines} onClose={onClose} />
              )}
            </View>
          </GestureDetector>
          <OverlayContent
            scroll={scroll}
            overflow={overflow}
            style={[styles.content, { paddingBottom: space.lg + bottom }, content]}
          >
            {children}
          </OverlayContent>
        </Animated.View>
      </GestureDetector>
      {visible && <TapShield />}
    </KeyboardAvoidingView>
  )
}

const dragDown = (enabled: boolean, drag: SharedValue<number>, onClose: () => void) =>
  Gesture.Pan()
    .enabled(enabled)
    .activeOffsetY(10)
    .failOffsetY(-12)
    .onUpdate(({ translationY }) => {
      'worklet'
      drag.set(Math.max(0, translationY))
    })
    .onEnd(({ translationY, velocityY }, success) => {
      'worklet'
      if (success && (translationY > 120 || velocityY > 900)) scheduleOnRN(onClose)
      else drag.set(withSpring(0, motion.spring))
    })

interface SheetHeaderProps extends Pick<GlassSheetProps, 'title' | 'subtitle' | 'onClose'> {
  lines: number
}

function SheetHeader({ title, subtitle, lines, onClose }: SheetHeaderProps) {
  const theme = useTheme()
  const { t } = useT()
  return (
    <MirroredRow style={styles.header}>
      <View style={styles.titles}>
        {/* The sheet as a whole has said it. */}
        <AppText variant="heading" weight="bold" numberOfLines={lines} importantForAccessibility="no">
          {title}
        </AppText>
        {subtitle !== undefined && (
          <AppText variant="caption" color={theme.c.textDim} numberOfLines={lines} style={{ marginTop: 2 }}>
            {subtitle}
          </AppText>
        )}
      </View>
      <PressableScale
        role="button"
        aria-label={t('common.close')}
        hitSlop={12}
        onPress={onClose}
        style={[glassWell(theme, radius.full), styles.close]}
      >
        <Icon name="close" size={19} color={theme.c.textDim} />
      </PressableScale>
    </MirroredRow>
  )
}

const styles = StyleSheet.create({
  fill: { flex: 1 },
  layer: { flex: 1, justifyContent: 'flex-end' },
  untouchable: { pointerEvents: 'none' },
  panel: {
    ...SQUARE_BOTTOM,
    flexShrink: 1,
    boxShadow: [],
    outlineStyle: 'solid',
    outlineWidth: 0,
  },
  head: { paddingTop: space.sm, paddingHorizontal: space.lg },
  content: { paddingHorizontal: space.lg },
  highlight: {
    position: 'absolute',
    top: 0,
    left: CORNER,
    right: CORNER,
    height: 1,
    pointerEvents: 'none',
  },
  handle: { alignSelf: 'center', width: 40, height: 4.5, borderRadius: 3, marginBottom: space.md },
  header: { alignItems: 'flex-start', gap: 12, marginBottom: space.sm },
  titles: { flex: 1, minWidth: 0 },
  close: { width: 34, height: 34, alignItems: 'center', justifyContent: 'center' },
})
