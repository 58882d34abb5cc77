import { StyleSheet, View } from 'react-native'
import { useT } from '@/i18n/lookup'
import type { AutoCloseDoor } from '@/model/doors/auto-close-rules'
import { AppText } from '@/ui/app-text'
import { Segmented } from '@/ui/segmented'
import { space, useTheme } from '@/ui/theme'

export interface GateChoiceProps {
  doors: AutoCloseDoor[]
  door: AutoCloseDoor
  onPick(door: AutoCloseDoor): void
}

/** For whoever has several gates: which one the page is about. */
export function GateChoice({ doors, door, onPick }: GateChoiceProps) {
  const { c } = useTheme()
  const { t } = useT()
  const nameOf = ({ module, endpoint }: AutoCloseDoor) =>
    doors.some(other => other.endpoint.id !== endpoint.id && other.endpoint.label === endpoint.label)
      ? `${endpoint.label} · ${module.name}`
      : endpoint.label
  if (doors.length < 2) return null
  return (
    <View style={styles.field}>
      <AppText variant="label" weight="semi" color={c.textDim}>
        {t('autoClose.door.label')}
      </AppText>
      <Segmented
        options={doors.map(other => ({ value: other.endpoint.id, label: nameOf(other) }))}
        value={door.endpoint.id}
        onChange={id => {
          const picked = doors.find(({ endpoint }) => endpoint.id === id)
          if (picked) onPick(picked)
        }}
      />
    </View>
  )
}

const styles = StyleSheet.create({ field: { gap: space.sm } })
