import { type StyleProp, View, type ViewStyle } from 'react-native'
import { useRowDir } from '@/i18n/direction'
import { useT } from '@/i18n/lookup'
import { AppText } from './app-text'
import { BeaconGlyph } from './glyphs'
import { Icon } from './icon'
import { radius, useTheme } from './theme'

interface DotProps {
  size?: number
  color: string
  /** What a screen reader says of it, where no text beside it does. */
  label?: string
}

export const Dot = ({ size = 6, color, label }: DotProps) => (
  <View
    {...(label !== undefined && { role: 'img', 'aria-label': label })}
    style={{ width: size, height: size, borderRadius: size / 2, backgroundColor: color }}
  />
)

/** A number that wants to be seen. */
export function Badge({ label, color }: { label: string; color?: string }) {
  const { c } = useTheme()
  const { isRTL } = useT()
  return (
    <View
      style={{
        minWidth: 18,
        minHeight: 18,
        paddingHorizontal: 5,
        borderRadius: 9,
        backgroundColor: color ?? c.danger,
        alignItems: 'center',
        justifyContent: 'center',
      }}
    >
      <AppText
        variant="caption"
        weight="bold"
        color={c.onAccent}
        center
        // The Persian face leaves room below for tails that digits don't have.
        style={{ fontSize: 11, lineHeight: 14, top: isRTL ? 1 : 0 }}
      >
        {label}
      </AppText>
    </View>
  )
}

interface ReachBadgeProps {
  size?: number
  via?: 'near' | 'online'
  style?: StyleProp<ViewStyle>
}

/** How a hub can be reached right now: over the air, or through the server. It belongs to what it stands in. */
export function ReachBadge({ size = 12, via = 'near', style }: ReachBadgeProps) {
  const { c } = useTheme()
  const { t } = useT()
  const online = via === 'online'
  return (
    <View
      aria-label={t(online ? 'status.online' : 'status.reachable')}
      style={[
        {
          flexDirection: useRowDir(),
          alignItems: 'center',
          gap: 4,
          minHeight: size + 8,
          paddingHorizontal: 7,
          borderRadius: radius.full,
          backgroundColor: c.accentSoft,
        },
        style,
      ]}
    >
      {online ? (
        <Icon name="wifi" size={size} color={c.accent} />
      ) : (
        <BeaconGlyph size={size} color={c.accent} />
      )}
      <AppText
        variant="caption"
        weight="bold"
        color={c.accent}
        numberOfLines={1}
        style={{ fontSize: size - 0.5, lineHeight: size + 4 }}
      >
        {t(online ? 'status.online' : 'status.near')}
      </AppText>
    </View>
  )
}
