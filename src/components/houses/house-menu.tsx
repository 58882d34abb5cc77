import { View } from 'react-native'
import { useT } from '@/i18n/lookup'
import type { House } from '@/model/records/house'
import { AppText } from '@/ui/app-text'
import { Button } from '@/ui/button'
import { AppModal } from '@/ui/overlays/app-modal'
import { space, useTheme } from '@/ui/theme'

interface HouseMenuProps {
  house: House
  onClose(): void
  /** Each entry shows where its action is given. */
  onEdit?(): void
  onArrange?(): void
  onRemove?(): void
}

export function HouseMenu({ house, onClose, onEdit, onArrange, onRemove }: HouseMenuProps) {
  const { c } = useTheme()
  const { t } = useT()

  const arrange = () => {
    onClose()
    onArrange?.()
  }
  return (
    <AppModal visible onRequestClose={onClose} aria-label={house.name} style={{ gap: space.md }}>
      <AppText weight="bold" role="heading" center numberOfLines={2}>
        {house.name}
      </AppText>
      {onEdit && <Button title={t('house.menu.edit')} onPress={onEdit} />}
      {onArrange && (
        <Button title={t('devices.rearrange')} variant={onEdit ? 'secondary' : 'primary'} onPress={arrange} />
      )}
      <Button title={t('common.cancel')} variant="secondary" onPress={onClose} />
      {onRemove && (
        <>
          <View style={{ height: 1, backgroundColor: c.border }} />
          <AppText
            variant="label"
            weight="bold"
            color={c.danger}
            center
            role="button"
            onPress={onRemove}
            style={{ paddingVertical: space.sm }}
          >
            {t('house.menu.remove')}
          </AppText>
        </>
      )}
    </AppModal>
  )
}
