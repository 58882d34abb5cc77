import { useEffect } from 'react'
import { StyleSheet, View } from 'react-native'
import Animated, { useAnimatedStyle, withTiming } from 'react-native-reanimated'
import { useT } from '@/i18n/lookup'
import {
  BUNDLED_PARKING_RECEIVER,
  type PicturePoint,
  type ReceiverProfile,
} from '@/model/doors/parking-receivers'
import { AppText } from '@/ui/app-text'
import { Button } from '@/ui/button'
import { GlassCircleButton } from '@/ui/glass-circle-button'
import { Icon, type IconName } from '@/ui/icon'
import { isTextLarge } from '@/ui/large-text'
import { MirroredRow } from '@/ui/mirrored-row'
import { useRestingValue } from '@/ui/motion'
import { AppModal } from '@/ui/overlays/app-modal'
import { colors } from '@/ui/palette'
import { useIsCramped } from '@/ui/screen-scale'
import { radius, space, useTheme } from '@/ui/theme'
import { LESSON_STEPS, type LessonFrame, usePairingAnimation } from './lesson'
import { ReceiverDrawing } from './receiver-drawing'

interface LessonProps {
  profile?: ReceiverProfile
  reducedMotion: boolean
  onClose(): void
}

/** Shows how a receiver learns a button, before the person does it: then there are only some seconds. */
export function LessonCard({ profile, reducedMotion, onClose }: LessonProps) {
  const { c } = useTheme()
  const { t } = useT()
  const { frame, stepIndex, playing, hasAnimation, next, previous, toggle } =
    usePairingAnimation(reducedMotion)
  // Large letters scroll with the picture, or they would leave it no room.
  const isLarge = isTextLarge()
  const count = LESSON_STEPS.length
  const progress = t('parkingSetup.animation.progress', { step: stepIndex + 1, total: count })
  const [icon, play]: [IconName, string] = playing
    ? ['pause', t('parkingSetup.animation.pause')]
    : frame.duration > 0
      ? ['play', t('parkingSetup.animation.play')]
      : ['refresh', t('parkingSetup.animation.replay')]
  const caption = (
    <View style={styles.caption}>
      <AppText variant="caption" color={c.textDim}>
        {progress}
      </AppText>
      <AppText weight="semi" role="status">
        {t(`parkingSetup.animation.${frame.step}`)}
      </AppText>
    </View>
  )
  return (
    <AppModal
      visible
      aria-label={t('parkingSetup.animation.title')}
      onRequestClose={onClose}
      style={{ gap: space.md }}
      actions={
        <View style={{ gap: space.md, paddingTop: space.sm }}>
          <MirroredRow
            role="progressbar"
            aria-label={t('parkingSetup.animation.title')}
            aria-valuemin={1}
            aria-valuemax={count}
            aria-valuenow={stepIndex + 1}
            aria-valuetext={progress}
            style={{ gap: 6 }}
          >
            {LESSON_STEPS.map((step, i) => (
              <View
                key={step}
                style={[styles.bar, { backgroundColor: i <= stepIndex ? c.accent : c.borderStrong }]}
              />
            ))}
          </MirroredRow>
          {!isLarge && caption}
          <MirroredRow style={styles.controls}>
            {!reducedMotion && (
              <GlassCircleButton
                aria-label={play}
                disabled={!hasAnimation}
                onPress={toggle}
                style={!hasAnimation && styles.faded}
              >
                <Icon name={icon} size={20} color={c.text} />
              </GlassCircleButton>
            )}
            <Button
              variant="secondary"
              title={t('parkingSetup.animation.previous')}
              disabled={stepIndex === 0}
              onPress={previous}
              style={styles.move}
            />
            <Button
              title={t('parkingSetup.animation.next')}
              disabled={stepIndex === count - 1}
              onPress={next}
              style={styles.move}
            />
          </MirroredRow>
        </View>
      }
    >
      <MirroredRow style={styles.header}>
        <AppText variant="heading" weight="bold" style={{ flex: 1 }}>
          {t('parkingSetup.animation.title')}
        </AppText>
        <GlassCircleButton aria-label={t('parkingSetup.animation.close')} onPress={onClose}>
          <Icon name="close" size={20} color={c.text} />
        </GlassCircleButton>
      </MirroredRow>
      {isLarge ? (
        caption
      ) : (
        <AppText variant="caption" color={c.textDim}>
          {t('parkingSetup.animation.example')}
        </AppText>
      )}
      <Picture profile={profile} frame={frame} reducedMotion={reducedMotion} />
      <AppExample frame={frame} reducedMotion={reducedMotion} />
    </AppModal>
  )
}

interface PictureProps {
  profile?: ReceiverProfile
  frame: LessonFrame
  reducedMotion: boolean
}

/** Moves to the value of the frame; at once for people who want no motion. */
function useMotion(value: number, reducedMotion: boolean, start: number) {
  const shown = useRestingValue(start)
  useEffect(
    () => shown.set(reducedMotion ? value : withTiming(value, { duration: 220 })),
    [shown, value, reducedMotion],
  )
  return shown
}

function Picture({ profile = BUNDLED_PARKING_RECEIVER, frame, reducedMotion }: PictureProps) {
  const { c } = useTheme()
  const isCramped = useIsCramped()
  const { button, indicator } = profile
  const isLit = frame.light || (reducedMotion && frame.step === 'flash')
  const light = useMotion(Number(isLit), reducedMotion, 0)
  const ring = useMotion(frame.learnPressed && !reducedMotion ? 0.84 : 1, reducedMotion, 1)
  const lit = useAnimatedStyle(() => ({ opacity: light.value }))
  const pressed = useAnimatedStyle(() => ({ transform: [{ scale: ring.value }] }))
  return (
    <View
      aria-hidden
      style={[styles.picture, isCramped && { maxWidth: 160 }, { backgroundColor: c.surface3 }]}
    >
      <ReceiverDrawing profile={profile} />
      {indicator && <Animated.View style={[styles.light, at(indicator), lit]} />}
      {frame.step === 'learn' && (
        <View style={[styles.target, at(button)]}>
          <Animated.View
            style={[
              styles.ring,
              { borderColor: c.accent },
              frame.learnPressed && { backgroundColor: c.accentSoft },
              pressed,
            ]}
          />
          <Icon name="hand-left" size={28} color={c.accent} style={styles.finger} />
        </View>
      )}
    </View>
  )
}

const at = ({ x, y }: PicturePoint) => ({ left: `${x * 100}%`, top: `${y * 100}%` }) as const

/** The button that the person will press in the app. */
function AppExample({ frame, reducedMotion }: Omit<PictureProps, 'profile'>) {
  const { c } = useTheme()
  const { t, isRTL } = useT()
  const scale = useMotion(frame.connectPressed && !reducedMotion ? 0.96 : 1, reducedMotion, 1)
  const pressed = useAnimatedStyle(() => ({ transform: [{ scale: scale.value }] }))
  const end = isRTL ? { left: 18 } : { right: 18 }
  return (
    <View aria-hidden style={styles.example}>
      <AppText variant="caption" color={c.textDim} center>
        {t('parkingSetup.animation.appButton')}
      </AppText>
      <Animated.View style={[styles.appButton, pressed]}>
        <AppText weight="bold" color={colors.onAccent} center>
          {t('parkingSetup.connect.action')}
        </AppText>
        {frame.step === 'connect' && (
          <Icon name="hand-left" size={28} color={colors.onAccent} style={[styles.hand, end]} />
        )}
      </Animated.View>
    </View>
  )
}

const LIGHT = 4.4

const styles = StyleSheet.create({
  header: { alignItems: 'center', gap: space.md },
  bar: { flex: 1, height: 4, borderRadius: radius.full },
  caption: { minHeight: 92, gap: 4 },
  controls: { flexWrap: 'wrap', alignItems: 'center', gap: space.sm },
  move: { flexGrow: 1, paddingHorizontal: space.md },
  faded: { opacity: 0.4 },
  picture: {
    width: '100%',
    aspectRatio: 4 / 3,
    alignSelf: 'center',
    borderRadius: 16,
    overflow: 'hidden',
  },
  // Centred on its point: a margin in percent counts from the width, as the size does.
  light: {
    position: 'absolute',
    width: `${LIGHT}%`,
    aspectRatio: 1,
    marginLeft: `${-LIGHT / 2}%`,
    marginTop: `${-LIGHT / 2}%`,
    borderRadius: radius.full,
    borderWidth: 1,
    borderColor: colors.onAccent,
    backgroundColor: colors.accent,
  },
  target: { position: 'absolute' },
  ring: {
    position: 'absolute',
    left: -18,
    top: -18,
    width: 36,
    height: 36,
    borderRadius: 18,
    borderWidth: 2,
  },
  finger: { position: 'absolute', left: -5, top: 12 },
  example: { alignSelf: 'center', width: '100%', maxWidth: 230, gap: 4 },
  appButton: {
    minHeight: 48,
    justifyContent: 'center',
    paddingHorizontal: space.lg,
    borderRadius: radius.full,
    backgroundColor: colors.accent,
  },
  hand: { position: 'absolute', bottom: -6 },
})
