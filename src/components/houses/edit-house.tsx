import { useRef, useState } from 'react'
import { StyleSheet, type TextInputInstance, View } from 'react-native'
import { ErrorText } from '@/components/error-text'
import { housesAPI } from '@/core/api/api-client'
import { useRowDir, useT } from '@/i18n/i18n'
import { apiErrorMessage } from '@/i18n/phone-and-errors'
import { useBusy } from '@/lib/use-busy'
import type { House } from '@/model/records/house'
import { useHouseStore } from '@/store/house-store'
import { AuthField } from '@/ui/auth-field'
import { space } from '@/ui/theme'
import { AppModal, AppText, Button } from '@/ui/ui'

export function EditHouse({ house, onClose }: { house: House; onClose(): void }) {
  const { t } = useT()
  const flexDirection = useRowDir()
  const [name, setName] = useState(house.name)
  const [address, setAddress] = useState(house.address ?? '')
  const [error, setError] = useState('')
  const addressField = useRef<TextInputInstance>(null)
  const { busy, run } = useBusy()

  const save = () =>
    run(async () => {
      const edited = { name: name.trim(), address: address.trim() }
      setError(edited.name ? '' : t('house.error.name'))
      if (!edited.name) return
      try {
        const { data } = await housesAPI.updateHouse(house.id, edited)
        useHouseStore.getState().updateHouse(data)
        onClose()
      } catch (failure) {
        setError(apiErrorMessage(failure))
      }
    })

  return (
    <AppModal
      visible
      onRequestClose={onClose}
      aria-label={t('house.menu.edit')}
      style={{ gap: space.sm }}
      actions={
        <View style={{ flexDirection, gap: space.md }}>
          <Button title={t('common.cancel')} variant="secondary" onPress={onClose} style={styles.button} />
          <Button title={t('common.save')} loading={busy} onPress={save} style={styles.button} />
        </View>
      }
    >
      <AppText weight="bold" role="heading">
        {t('house.menu.edit')}
      </AppText>
      <AppText variant="label" weight="semi">
        {t('house.name')}
      </AppText>
      <AuthField
        value={name}
        onChangeText={setName}
        placeholder={t('house.name.placeholder')}
        aria-label={t('house.name')}
        autoCapitalize="words"
        maxLength={120}
        returnKeyType="next"
        submitBehavior="submit"
        onSubmitEditing={() => addressField.current?.focus()}
      />
      <AppText variant="label" weight="semi">
        {t('house.address')}
      </AppText>
      <AuthField
        ref={addressField}
        value={address}
        onChangeText={setAddress}
        placeholder={t('house.address.placeholder')}
        aria-label={t('house.address')}
        maxLength={255}
        returnKeyType="done"
        onSubmitEditing={save}
      />
      {error !== '' && <ErrorText text={error} />}
    </AppModal>
  )
}

const styles = StyleSheet.create({ button: { flex: 1, height: 46, paddingHorizontal: space.md } })
