import { ScrollView, StyleSheet } from 'react-native'
import { useT } from '@/i18n/i18n'
import type { Endpoint } from '@/model/records/endpoint'
import { endpointDisplayLabel } from '@/model/records/endpoint-labels'
import { Chip } from '@/ui/glass'
import { space } from '@/ui/theme'

interface DoorFilterProps {
  doors: Endpoint[]
  /** The key of a door; none for all. */
  selected: string | undefined
  onSelect(doorKey: string | undefined): void
}

/** A strip begins where it is scrolled to at first, on the left. In Persian it lies in a mirror, to begin on the right. */
export function DoorFilter({ doors, selected, onSelect }: DoorFilterProps) {
  const { t, isRTL } = useT()
  const chip = (label: string, key?: string) => (
    <Chip key={key} label={label} flip={isRTL} active={key === selected} onPress={() => onSelect(key)} />
  )
  return (
    <ScrollView
      horizontal
      showsHorizontalScrollIndicator={false}
      style={[styles.strip, isRTL && styles.mirrored]}
      contentContainerStyle={styles.chips}
    >
      {chip(t('activity.filter.all'))}
      {doors.map(door => chip(endpointDisplayLabel(door), door.id))}
    </ScrollView>
  )
}

const styles = StyleSheet.create({
  // The shadows of the chips need room.
  strip: { marginHorizontal: -space.lg, marginVertical: -space.sm },
  mirrored: { transform: [{ scaleX: -1 }] },
  chips: { gap: space.sm, paddingHorizontal: space.lg, paddingVertical: space.sm },
})
