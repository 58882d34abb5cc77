import { Pressable, StyleSheet, View } from 'react-native'
import { BlurTargetProvider, BlurTargetSurface } from '@/ui/backdrop/blur-target'
import { getLiquidGlassView } from '@/ui/backdrop/liquid-glass-native'
import { Icon } from '@/ui/icon'
import { useTheme } from '@/ui/theme'
import { Art } from './art'
import { LabText } from './lab-text'
import { Piece } from './piece'
import { captionOf, type GlassVariant } from './variants'

export const MARK = '#0A68FE'

const PILL = 999
const ICONS = ['settings-outline', 'time-outline', 'home'] as const

interface TileProps {
  v: GlassVariant
  picked: boolean
  onPick(): void
}

/** One setting of the glass on the surfaces that the app uses most. */
export function Tile({ v, picked, onPick }: TileProps) {
  const { c } = useTheme()
  const ink = v.dark ? '#F2F5FF' : '#0F1B33'
  return (
    <Pressable
      role="checkbox"
      aria-checked={picked}
      aria-label={`#${v.n} ${v.name}`}
      onPress={onPick}
      style={styles.tile}
    >
      <View style={styles.heading}>
        <View style={[styles.badge, picked && styles.picked]}>
          <LabText size={15} weight="800" color={picked ? '#FFFFFF' : undefined}>{`#${v.n}`}</LabText>
        </View>
        <LabText size={15} weight="700" style={styles.name}>
          {v.name}
          {v.lvl === 3 && !getLiquidGlassView() && (
            <LabText size={15} weight="700" color="#C0392B">
              {'  (no L3 here → blur)'}
            </LabText>
          )}
        </LabText>
      </View>
      <View style={[styles.box, picked && styles.marked]}>
        <BlurTargetProvider>
          <View style={StyleSheet.absoluteFill}>
            <BlurTargetSurface>
              <Art />
            </BlurTargetSurface>
          </View>
          <Piece v={v} radius={PILL} style={styles.bar}>
            {ICONS.map(name => (
              <Icon key={name} name={name} size={24} color={ink} />
            ))}
          </Piece>
          <Piece v={v} radius={PILL} style={styles.toast}>
            <LabText size={15} weight="600" color={ink}>
              Door opened
            </LabText>
          </Piece>
          <Piece v={v} radius={28} sheet style={styles.sheet}>
            <View style={[styles.grabber, { backgroundColor: ink }]} />
            <LabText size={18} weight="800" color={ink}>
              Add
            </LabText>
            <LabText size={14} color={ink} style={styles.faint}>
              Set up a Zemi Hub or Zemi Sense
            </LabText>
          </Piece>
        </BlurTargetProvider>
      </View>
      <LabText size={12} color={c.textDim}>
        {captionOf(v)}
      </LabText>
    </Pressable>
  )
}

const styles = StyleSheet.create({
  tile: { gap: 8 },
  heading: { flexDirection: 'row', alignItems: 'center', gap: 8 },
  badge: { paddingHorizontal: 8, paddingVertical: 2, borderRadius: 8 },
  picked: { backgroundColor: MARK },
  name: { flexShrink: 1 },
  box: { height: 330, borderRadius: 24, overflow: 'hidden' },
  marked: { borderWidth: 3, borderColor: MARK },
  bar: {
    position: 'absolute',
    top: 16,
    right: 16,
    left: 16,
    height: 56,
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'space-evenly',
  },
  toast: {
    position: 'absolute',
    top: 92,
    right: 36,
    left: 36,
    height: 44,
    alignItems: 'center',
    justifyContent: 'center',
  },
  sheet: {
    position: 'absolute',
    top: 160,
    right: 0,
    bottom: 0,
    left: 0,
    gap: 8,
    padding: 20,
    paddingTop: 26,
  },
  grabber: {
    position: 'absolute',
    top: 10,
    alignSelf: 'center',
    width: 40,
    height: 4,
    borderRadius: 2,
    opacity: 0.35,
  },
  faint: { opacity: 0.7 },
})
