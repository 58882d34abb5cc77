/*
 * Draws doors of many styles side by side and gives them all the same position. The segmented
 * control sets that position, and the two plain kinds and the styled doors take it in the same
 * render.
 */
import { useState } from 'react'
import { View } from 'react-native'
import { DoorArt } from '@/components/device/art/DoorArt'
import { useT } from '@/i18n/i18n'
import type { DoorPosition } from '@/model/door-state/door-position'
import { DOOR_STYLE_TYPES, type DoorStyle, defaultStyle, STYLE_LABEL } from '@/model/doors/door-styles'
import { GlassCard, GlassScreen } from '@/ui/glass'
import { glassWell, space, useTheme } from '@/ui/theme'
import { AppText, Segmented } from '@/ui/ui'

/**
 * The default of each type comes first, then variants in side, leaves and opening direction. An
 * entry's JSON is its React key, so two entries with the same content in the same order would
 * clash.
 */
const STYLES: DoorStyle[] = [
  ...DOOR_STYLE_TYPES.map(defaultStyle),
  { type: 'sliding', side: 'right' },
  { type: 'swing', leaves: 1, opens: 'in', side: 'right' },
  { type: 'swing', leaves: 2, opens: 'out' },
  { type: 'folding', side: 'both' },
  { type: 'barrier', side: 'right' },
  { type: 'door', leaves: 2, opens: 'in' },
  { type: 'door', leaves: 1, opens: 'out', side: 'right' },
  { type: 'glass', side: 'left' },
]

const POSITIONS = ['closed', 'open', 'unknown'] as const

/** Every drawn door, moved together. */
export default function Doors() {
  // Kept whole, since `glassWell` takes the theme itself and not just its colours.
  const theme = useTheme()
  const { t } = useT()
  const [position, setPosition] = useState<DoorPosition>('closed')
  // The spread comes first so that this padding and size win over any the well style brings. The
  // padding lies within the 160 by 120, leaving the drawing that much less.
  const well = { ...glassWell(theme), padding: space.sm, width: 160, height: 120 }
  return (
    <GlassScreen contentStyle={{ gap: space.md }}>
      <Segmented
        options={POSITIONS.map(value => ({ value, label: t(`door.${value}`) }))}
        value={position}
        onChange={setPosition}
      />
      <GlassCard
        style={{ flexDirection: 'row', flexWrap: 'wrap', justifyContent: 'center', gap: 12, padding: 12 }}
      >
        {(['door', 'garage'] as const).map(kind => (
          <View key={kind} style={well}>
            <DoorArt kind={kind} position={position} />
          </View>
        ))}
        {STYLES.map(style => (
          <View key={JSON.stringify(style)}>
            <View style={well}>
              <DoorArt kind="door" style={style} position={position} />
            </View>
            <AppText variant="caption" center color={theme.c.textDim}>
              {t(STYLE_LABEL[style.type])}
            </AppText>
          </View>
        ))}
      </GlassCard>
    </GlassScreen>
  )
}
