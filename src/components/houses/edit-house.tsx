import { useRef, useState } from 'react'
import { StyleSheet, type TextInputInstance, View } from 'react-native'
import { housesAPI } from '@/core/api/api-client'
import { useRowDir, useT } from '@/i18n/i18n'
import { FormError, useBusy } from '@/lib/use-busy'
import type { House } from '@/model/records/house'
import { useHouseStore } from '@/store/house-store'
import { AuthField } from '@/ui/auth-field'
import { space } from '@/ui/theme'
import { AppModal, AppText, Button } from '@/ui/ui'
import { FieldLabel } from '../field-label'
import { RequestError } from '../request-error'

export function EditHouse({ house, onClose }: { house: House; onClose(): void }) {
  const { t } = useT()
  const flexDirection = useRowDir()
  const [name, setName] = useState(house.name)
  const [address, setAddress] = useState(house.address ?? '')
  const addressField = useRef<TextInputInstance>(null)
  const request = useBusy()

  const save = () =>
    request.run(async () => {
      const edited = { name: name.trim(), address: address.trim() }
      if (!edited.name) throw new FormError(t('house.error.name'))
      const { data } = await housesAPI.updateHouse(house.id, edited)
      useHouseStore.getState().updateHouse(data)
      onClose()
      return 'leaving'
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
          <Button title={t('common.save')} loading={request.busy} onPress={save} style={styles.button} />
        </View>
      }
    >
      <AppText weight="bold" role="heading">
        {t('house.menu.edit')}
      </AppText>
      <FieldLabel text={t('house.name')} />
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
      <FieldLabel text={t('house.address')} />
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
      <RequestError request={request} />
    </AppModal>
  )
}

const styles = StyleSheet.create({ button: { flex: 1, height: 46, paddingHorizontal: space.md } })
