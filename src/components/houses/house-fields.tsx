import { useRef } from 'react'
import type { TextInputInstance } from 'react-native'
import { FieldLabel } from '@/components/form/field-label'
import { useT } from '@/i18n/lookup'
import { AuthField } from '@/ui/auth-field'

interface HouseEntry {
  name: string
  address: string
}

interface HouseFieldsProps {
  value: HouseEntry
  onChange(value: HouseEntry): void
  onSubmit(): void
  isSaving: boolean
  withIcons?: boolean
}

/** Name and address of a house, as people type them. */
export function HouseFields({ value, onChange, onSubmit, isSaving, withIcons = false }: HouseFieldsProps) {
  const { t } = useT()
  const addressField = useRef<TextInputInstance>(null)
  return (
    <>
      <FieldLabel icon={withIcons ? 'home-outline' : undefined} text={t('house.name')} />
      <AuthField
        value={value.name}
        readOnly={isSaving}
        onChangeText={name => onChange({ ...value, name })}
        placeholder={t('house.name.placeholder')}
        aria-label={t('house.name')}
        autoCapitalize="words"
        maxLength={120}
        returnKeyType="next"
        submitBehavior="submit"
        onSubmitEditing={() => addressField.current?.focus()}
      />
      <FieldLabel icon={withIcons ? 'location-outline' : undefined} text={t('house.address')} />
      <AuthField
        ref={addressField}
        value={value.address}
        readOnly={isSaving}
        onChangeText={address => onChange({ ...value, address })}
        placeholder={t('house.address.placeholder')}
        aria-label={t('house.address')}
        maxLength={255}
        returnKeyType="done"
        onSubmitEditing={onSubmit}
      />
    </>
  )
}
