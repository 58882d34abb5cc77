import { StyleSheet, View } from 'react-native'
import { ChipRow } from '@/components/form/chip-row'
import { FieldLabel } from '@/components/form/field-label'
import { useT } from '@/i18n/lookup'
import { DOOR_PLACES, type EndpointPlace, PLACE_LABEL } from '@/model/doors/places'
import { AuthField } from '@/ui/auth-field'
import { Chip } from '@/ui/chip'
import { space } from '@/ui/theme'

const NAME_MAX = 120

interface FieldProps<T> {
  value: T
  disabled?: boolean
  onChange(value: T): void
}

interface DoorNameProps extends FieldProps<string> {
  /** What the door is called without a name of its own. */
  label?: string
}

export function DoorName({ value, label, disabled, onChange }: DoorNameProps) {
  const { t } = useT()
  return (
    <View style={styles.name}>
      <FieldLabel text={t('doors.name')} />
      <AuthField
        aria-label={t('doors.name')}
        value={value}
        onChangeText={onChange}
        placeholder={label || t('doors.namePlaceholder')}
        maxLength={NAME_MAX}
        editable={!disabled}
      />
    </View>
  )
}

export function DoorPlace({ value, disabled, onChange }: FieldProps<EndpointPlace>) {
  const { t } = useT()
  return (
    <ChipRow label={t('doors.place')}>
      {DOOR_PLACES.map(place => (
        <Chip
          key={place}
          label={t(PLACE_LABEL[place])}
          active={place === value}
          disabled={disabled}
          onPress={() => onChange(place)}
        />
      ))}
    </ChipRow>
  )
}

const styles = StyleSheet.create({ name: { gap: space.sm } })
