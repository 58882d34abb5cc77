import type { ReactNode } from 'react'
import { StyleSheet, View } from 'react-native'
import { useT } from '@/i18n/lookup'
import { sensorEligibleEndpoints } from '@/model/door-state/sensor-hosts'
import type { SensorSpot, SensorTarget } from '@/model/door-state/sensor-target'
import { PLACE_ICON, PLACE_LABEL, SPOT_PLACES } from '@/model/doors/places'
import { endpointDisplayLabel } from '@/model/records/endpoint-labels'
import type { Module } from '@/model/records/module'
import { AppText } from '@/ui/app-text'
import { AuthField } from '@/ui/auth-field'
import { Chip } from '@/ui/chip'
import { Icon, type IconName } from '@/ui/icon'
import { MirroredRow } from '@/ui/mirrored-row'
import { space, useTheme } from '@/ui/theme'

const LONGEST_NAME = 120

interface SensorTargetPickerProps {
  module: Module
  value: SensorTarget
  onChange(target: SensorTarget): void
  disabled?: boolean
}

/** Where the sensor hangs: on a door of its hub, or somewhere else. */
export function SensorTargetPicker({ module, value, onChange, disabled = false }: SensorTargetPickerProps) {
  const { t } = useT()
  return (
    <View style={styles.picker}>
      <Chips>
        {sensorEligibleEndpoints(module).map(door => (
          <Chip
            key={door.endpointId}
            label={endpointDisplayLabel(door)}
            active={value.kind === 'door' && value.endpointId === door.endpointId}
            disabled={disabled}
            onPress={() => onChange({ kind: 'door', endpointId: door.endpointId })}
          />
        ))}
        <IconChip
          icon="eye-outline"
          label={t('sensorSpot.elsewhere')}
          active={value.kind === 'spot'}
          disabled={disabled}
          onPress={() => value.kind === 'door' && onChange({ kind: 'spot', label: '', place: 'home' })}
        />
      </Chips>
      {value.kind === 'spot' && <Spot value={value} onChange={onChange} disabled={disabled} />}
    </View>
  )
}

interface SpotProps {
  value: SensorSpot
  onChange(spot: SensorSpot): void
  disabled: boolean
}

function Spot({ value, onChange, disabled }: SpotProps) {
  const { c } = useTheme()
  const { t } = useT()
  return (
    <>
      <AppText variant="caption" color={c.textDim}>
        {t('sensorSpot.hint')}
      </AppText>
      <AppText variant="label">{t('sensorSpot.what')}</AppText>
      <Chips>
        {SPOT_PLACES.map(place => (
          <IconChip
            key={place}
            icon={PLACE_ICON[place]}
            label={t(PLACE_LABEL[place])}
            active={value.place === place}
            disabled={disabled}
            onPress={() => onChange({ ...value, place })}
          />
        ))}
      </Chips>
      <AppText variant="label">{t('sensorSpot.name')}</AppText>
      <AuthField
        aria-label={t('sensorSpot.name')}
        placeholder={t(PLACE_LABEL[value.place])}
        value={value.label}
        onChangeText={label => onChange({ ...value, label })}
        maxLength={LONGEST_NAME}
        editable={!disabled}
      />
    </>
  )
}

const Chips = ({ children }: { children: ReactNode }) => (
  <MirroredRow style={styles.chips}>{children}</MirroredRow>
)

function IconChip({ icon, ...chip }: { icon: IconName } & Parameters<typeof Chip>[0]) {
  const { c, g } = useTheme()
  return <Chip {...chip} icon={<Icon name={icon} size={15} color={chip.active ? g.hiTint : c.textDim} />} />
}

const styles = StyleSheet.create({
  picker: { gap: space.md },
  chips: { flexWrap: 'wrap', gap: space.sm },
})
