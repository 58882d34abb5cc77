import { housesAPI } from '@/core/api/houses'
import { apiErrorMessage } from '@/i18n/error-texts'
import { useT } from '@/i18n/lookup'
import { useBusy } from '@/lib/use-busy'
import type { House } from '@/model/records/house'
import { orSeen } from '@/store/device/base/send'
import { housesNow } from '@/store/device/base/server-now'
import { useHouseStore } from '@/store/house-store'
import { AppText } from '@/ui/app-text'
import { Button } from '@/ui/button'
import { AppModal } from '@/ui/overlays/app-modal'
import { ConfirmModal } from '@/ui/overlays/confirm-modal'
import { space, useTheme } from '@/ui/theme'

interface RemoveHouseProps {
  house: House
  onClose(): void
  /** With the reason, in words for the user. */
  onRefused(message: string): void
}

export function RemoveHouse({ house, onClose, onRefused }: RemoveHouseProps) {
  const { t } = useT()
  const { run } = useBusy()

  const remove = () =>
    run(async () => {
      try {
        await orSeen(housesAPI.deleteHouse(house.id), housesNow, houses =>
          houses.every(({ id }) => id !== house.id),
        )
        useHouseStore.getState().removeHouse(house.id)
        onClose()
      } catch (failure) {
        onRefused(apiErrorMessage(failure))
      }
      return 'leaving'
    })

  return (
    <ConfirmModal
      visible
      destructive
      title={t('house.remove.title')}
      message={t('house.remove.confirm', { name: house.name })}
      confirmLabel={t('common.remove')}
      onConfirm={remove}
      onClose={onClose}
    />
  )
}

export function BlockedRemoval({ message, onClose }: { message: string; onClose(): void }) {
  const { c } = useTheme()
  const { t } = useT()
  return (
    <AppModal
      visible
      onRequestClose={onClose}
      title={t('house.remove.blockedTitle')}
      style={{ gap: space.sm }}
      actions={<Button title={t('common.close')} variant="secondary" onPress={onClose} />}
    >
      <AppText variant="caption" color={c.textDim}>
        {message}
      </AppText>
    </AppModal>
  )
}
