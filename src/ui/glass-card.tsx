import { View, type ViewProps } from 'react-native'
import { glassSurface, useTheme } from './theme'

interface GlassCardProps extends ViewProps {
  radius?: number
}

export function GlassCard({ radius = 24, style, ...view }: GlassCardProps) {
  return <View {...view} style={[glassSurface(useTheme(), radius), style]} />
}
