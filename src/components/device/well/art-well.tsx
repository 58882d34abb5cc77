import { Image, type ImageSource } from 'expo-image'
import { type DimensionValue, StyleSheet, View } from 'react-native'
import { Icon, type IconName } from '@/ui/icon'
import { useTheme } from '@/ui/theme'
import { DoorArt } from '../art/DoorArt'
import type { DrawnArt } from '../art/drawn-art'

interface ArtWellProps {
  source: ImageSource | number
  /** Shows instead of the picture. */
  drawn?: DrawnArt
  /** The icon of the place, in a corner. */
  glyph?: IconName
  /** The least height with `grow`. */
  height: number
  width?: DimensionValue
  /** Takes all spare height of its parent. */
  grow?: boolean
  radius: number
  pad: number
  padTop?: number
}

/**
 * The recessed box of a tile with the endpoint's photo, its drawn door or its picture. Whatever it shows is said by the
 * tile's own name.
 */
export function ArtWell({
  source,
  drawn,
  glyph,
  height,
  width = '100%',
  grow = false,
  radius,
  pad,
  padTop = pad,
}: ArtWellProps) {
  const { g } = useTheme()
  return (
    <View
      aria-hidden
      style={{
        width,
        minHeight: height,
        flexGrow: grow ? 1 : 0,
        borderRadius: radius,
        backgroundColor: g.well,
      }}
    >
      <View style={[styles.inside, { top: padTop, left: pad, right: pad, bottom: pad }]}>
        {drawn ? (
          <DoorArt
            kind={drawn.kind}
            position={drawn.position}
            dimmed={drawn.dimmed}
            style={drawn.style}
            still={drawn.still}
          />
        ) : (
          <Image source={source} contentFit="contain" transition={null} style={styles.picture} />
        )}
      </View>
      {glyph && <PlaceBadge glyph={glyph} height={height} pad={pad} />}
    </View>
  )
}

/** In the right corner in both languages: the drawings don't turn with the language either. */
function PlaceBadge({ glyph, height, pad }: { glyph: IconName; height: number; pad: number }) {
  const { c } = useTheme()
  const small = height < 80
  const icon = small ? 10 : Math.min(24, Math.round(0.14 * height))
  const disc = icon + (small ? 6 : 12)
  const gap = small ? 1 : Math.max(6, pad / 2)
  return (
    <View
      style={[
        styles.badge,
        {
          right: gap,
          bottom: gap,
          width: disc,
          height: disc,
          borderRadius: disc / 2,
          backgroundColor: c.accent,
        },
      ]}
    >
      <Icon name={glyph} size={icon} color={c.onAccent} />
    </View>
  )
}

const styles = StyleSheet.create({
  inside: { position: 'absolute' },
  picture: { width: '100%', height: '100%' },
  badge: { position: 'absolute', alignItems: 'center', justifyContent: 'center', pointerEvents: 'none' },
})
