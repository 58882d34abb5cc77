import { memo, useEffect, useState } from 'react'
import { type LayoutChangeEvent, StyleSheet, View } from 'react-native'
import { ReduceMotion, useSharedValue, withSpring } from 'react-native-reanimated'
import type { TextKey } from '@/i18n/dictionaries/dictionary'
import { useT } from '@/i18n/lookup'
import type { DoorPosition } from '@/model/door-state/door-position'
import { type DoorStyle, STYLE_LABEL } from '@/model/doors/door-styles'
import { useReduceMotion } from '@/ui/motion'
import { useTheme } from '@/ui/theme'
import { doorInk } from './drawing'
import type { DoorArtKind } from './drawn-art'
import { Garage } from './garage'
import { Door } from './plain-door'
import { Styled } from './styles/styled'

export { type DrawnArt, doorArtKind, drawnArt, drawnDoor } from './drawn-art'

interface DoorArtProps {
  kind: DoorArtKind
  position: DoorPosition
  dimmed?: boolean
  still?: boolean
  /** Compared by identity: an equal style in a new object draws the door anew. */
  style?: DoorStyle
}

const CANVAS = {
  door: { width: 313, height: 360 },
  garage: { width: 360, height: 253 },
  styled: { width: 200, height: 150 },
}

const GLASS_TINT = { light: 'rgba(40,90,200,0.10)', dark: 'rgba(150,190,255,0.16)' }

/** The engine knows only how the phone was set when the app began; `useReduceMotion` knows how it is set now. */
const SWING = { duration: 280, dampingRatio: 1, reduceMotion: ReduceMotion.Never }

/** A door as a line drawing that moves with it, as large as its parent allows. */
export const DoorArt = memo(function DoorArt({
  kind,
  position,
  dimmed = false,
  still = false,
  style,
}: DoorArtProps) {
  const theme = useTheme()
  const { t } = useT()
  const reduced = useReduceMotion()
  const [size, setSize] = useState({ width: 0, height: 0 })

  const shown = still ? 'closed' : position
  const dim = !still && (shown === 'unknown' || dimmed)
  const target = shown === 'open' ? 1 : 0
  const p = useSharedValue(target)
  useEffect(() => {
    p.set(reduced ? target : withSpring(target, SWING))
  }, [p, target, reduced])

  const measure = ({ nativeEvent: { layout } }: LayoutChangeEvent) => {
    const width = Math.round(layout.width)
    const height = Math.round(layout.height)
    setSize(last => (last.width === width && last.height === height ? last : { width, height }))
  }
  const canvas = CANVAS[style ? 'styled' : kind]
  const u = Math.min(size.width / canvas.width, size.height / canvas.height)
  const drawing = { u, s: Math.max(1, 3.5 * u), ink: doorInk(theme), p }
  const Plain = kind === 'garage' ? Garage : Door

  return (
    <View
      testID="door-art"
      accessible
      role="img"
      aria-label={
        still && style ? t('style.a11y', { type: t(STYLE_LABEL[style.type]) }) : t(stateKey(shown, dim))
      }
      onLayout={measure}
      style={[styles.space, { opacity: dim ? 0.5 : 1 }]}
    >
      {u > 0 && (
        <View style={{ width: canvas.width * u, height: canvas.height * u }}>
          {style ? (
            <Styled {...drawing} style={style} glass={GLASS_TINT[theme.dark ? 'dark' : 'light']} />
          ) : (
            <Plain {...drawing} />
          )}
        </View>
      )}
    </View>
  )
})

function stateKey(position: DoorPosition, dim: boolean): TextKey {
  return position === 'unknown' || !dim ? `door.${position}` : `door.lastKnown.${position}`
}

const styles = StyleSheet.create({
  space: {
    width: '100%',
    height: '100%',
    alignItems: 'center',
    justifyContent: 'center',
    pointerEvents: 'none',
  },
})
