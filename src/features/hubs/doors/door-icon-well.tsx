import { StyleSheet, View } from 'react-native'
import { PLACE_ICON, placeOf } from '@/model/doors/places'
import type { Endpoint } from '@/model/records/endpoint'
import { Icon } from '@/ui/icon'
import { glassWell, useTheme } from '@/ui/theme'

/** Where the door is, as an icon. */
export function DoorIconWell({ door, size = 38 }: { door: Endpoint; size?: number }) {
  const theme = useTheme()
  return (
    <View style={[glassWell(theme, Math.round(size * 0.32)), styles.well, { width: size, height: size }]}>
      <Icon name={PLACE_ICON[placeOf(door)]} size={Math.round(size * 0.52)} color={theme.c.accent} />
    </View>
  )
}

const styles = StyleSheet.create({
  well: { alignItems: 'center', justifyContent: 'center' },
})
