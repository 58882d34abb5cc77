import { useState } from 'react'
import { type LayoutChangeEvent, StyleSheet, View } from 'react-native'
import { useRowDir } from '@/i18n/direction'
import { useT } from '@/i18n/lookup'
import { BUNDLED_PARKING_RECEIVER, type ReceiverProfile } from '@/model/doors/parking-receivers'
import { AppText } from '@/ui/app-text'
import { Icon } from '@/ui/icon'
import { isTextLarge } from '@/ui/large-text'
import { PressableScale } from '@/ui/pressable-scale'
import { useIsCramped } from '@/ui/screen-scale'
import { glassSurface, radius, space, useTheme } from '@/ui/theme'
import { ReceiverDrawing } from './receiver-drawing'

const RING = 34

interface ReceiverProps {
  profile?: ReceiverProfile
  onZoom(): void
  /** Shows the lesson. */
  onPlay?(): void
}

/** The receiver with its learn button marked. A picture has no language: it is never mirrored. */
export function Receiver({ profile, onZoom, onPlay }: ReceiverProps) {
  const theme = useTheme()
  const { c } = theme
  const { t } = useT()
  const flexDirection = useRowDir()
  const { button } = profile ?? BUNDLED_PARKING_RECEIVER
  const [width, setWidth] = useState(0)
  const [labelHeight, setLabelHeight] = useState(0)
  const isCramped = useIsCramped()
  // Large letters would cover the picture.
  const isLarge = isTextLarge()
  const surface = [glassSurface(theme, radius.full), { backgroundColor: c.surface }]
  const label = { x: Math.min(0.72, button.x + 0.092), y: Math.max(0.08, button.y - 0.262) }
  const tools = (
    <View style={isLarge ? styles.tools : [styles.tools, styles.over]}>
      <PressableScale
        role="button"
        aria-label={t('parkingSetup.zoom')}
        onPress={onZoom}
        style={[surface, styles.tool, { width: 48 }]}
      >
        <Icon name="search-outline" size={20} color={c.text} />
      </PressableScale>
      {onPlay && (
        <PressableScale
          role="button"
          onPress={onPlay}
          style={[surface, styles.tool, styles.play, { flexDirection }]}
        >
          <Icon name="play-circle-outline" size={20} color={c.accent} />
          <AppText variant="caption" weight="bold" color={c.accent} style={{ flexShrink: 1 }}>
            {t('parkingSetup.animation.watch')}
          </AppText>
        </PressableScale>
      )}
    </View>
  )
  return (
    <>
      <View
        onLayout={event => setWidth(event.nativeEvent.layout.width)}
        style={[styles.box, { maxWidth: isCramped ? 240 : 360, backgroundColor: c.surface3 }]}
      >
        <ReceiverDrawing profile={profile} label={t('parkingSetup.receiver')} />
        {!isLarge && width > 0 && labelHeight > 0 && (
          <Leader
            from={{ x: button.x * width, y: button.y * width * 0.75 }}
            to={{ x: label.x * width + 8, y: label.y * width * 0.75 + labelHeight }}
          />
        )}
        <Ring profile={profile} />
        {!isLarge && (
          <View
            aria-hidden
            onLayout={({ nativeEvent }: LayoutChangeEvent) => setLabelHeight(nativeEvent.layout.height)}
            style={[
              styles.label,
              { left: `${label.x * 100}%`, top: `${label.y * 100}%`, backgroundColor: c.surface },
            ]}
          >
            <AppText variant="caption" weight="bold" color={c.accent}>
              {t('parkingSetup.button')}
            </AppText>
          </View>
        )}
        {!isLarge && tools}
      </View>
      {isLarge && tools}
    </>
  )
}

/** The surroundings of the learn button, as large as the card allows. */
export function EnlargedReceiver({ profile }: { profile?: ReceiverProfile }) {
  const { c } = useTheme()
  const { t } = useT()
  const { button } = profile ?? BUNDLED_PARKING_RECEIVER
  const [width, height] = [1.7, 1.7 * 0.75]
  const place = {
    width: `${width * 100}%`,
    height: `${height * 100}%`,
    left: `${(0.5 - button.x * width) * 100}%`,
    top: `${(0.5 - button.y * height) * 100}%`,
  } as const
  return (
    <View style={[styles.crop, { backgroundColor: c.surface3 }]}>
      <View style={[{ position: 'absolute' }, place]}>
        <ReceiverDrawing profile={profile} label={t('parkingSetup.receiver')} />
        <Ring profile={profile} />
      </View>
    </View>
  )
}

function Ring({ profile }: { profile?: ReceiverProfile }) {
  const { c } = useTheme()
  const { button } = profile ?? BUNDLED_PARKING_RECEIVER
  const place = { left: `${button.x * 100}%`, top: `${button.y * 100}%` } as const
  return <View style={[styles.ring, place, { borderColor: c.accent }]} />
}

interface Point {
  x: number
  y: number
}

/** Leads from the ring's edge to the label. */
function Leader({ from, to }: { from: Point; to: Point }) {
  const { c } = useTheme()
  const [dx, dy] = [to.x - from.x, to.y - from.y]
  const distance = Math.hypot(dx, dy) || 1
  const length = Math.max(0, distance - RING / 2)
  const middle = (RING / 2 + distance) / 2 / distance
  return (
    <View
      style={{
        position: 'absolute',
        left: from.x + dx * middle - length / 2,
        top: from.y + dy * middle - 1,
        width: length,
        height: 2,
        backgroundColor: c.accent,
        transform: [{ rotate: `${Math.atan2(dy, dx)}rad` }],
      }}
    />
  )
}

const styles = StyleSheet.create({
  box: {
    width: '100%',
    alignSelf: 'center',
    aspectRatio: 4 / 3,
    borderRadius: radius.card,
    overflow: 'hidden',
  },
  crop: { width: '100%', aspectRatio: 1, borderRadius: radius.card, overflow: 'hidden' },
  ring: {
    position: 'absolute',
    width: RING,
    height: RING,
    marginLeft: -RING / 2,
    marginTop: -RING / 2,
    borderRadius: radius.full,
    borderWidth: 2,
  },
  label: { position: 'absolute', paddingHorizontal: space.sm, paddingVertical: 2, borderRadius: 6 },
  // Like the picture, the same way round in every language.
  tools: { flexDirection: 'row', justifyContent: 'space-between', gap: space.sm },
  over: { position: 'absolute', top: 8, left: 8, right: 8, pointerEvents: 'box-none' },
  tool: { minHeight: 48, alignItems: 'center', justifyContent: 'center' },
  play: { paddingHorizontal: space.md, gap: 6, flexShrink: 1 },
})
