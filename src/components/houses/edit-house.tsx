import { useState } from 'react'
import { CancelOr } from '@/components/form/cancel-or'
import { RequestError } from '@/components/form/request-error'
import { useSaving } from '@/components/form/use-saving'
import { housesAPI } from '@/core/api/houses'
import { useT } from '@/i18n/lookup'
import { FormError } from '@/lib/use-busy'
import { type House, usableHouse } from '@/model/records/house'
import { useHouseStore } from '@/store/house-store'
import { AppModal } from '@/ui/overlays/app-modal'
import { space } from '@/ui/theme'
import { HouseFields } from './house-fields'

export function EditHouse({ house, onClose }: { house: House; onClose(): void }) {
  const { t } = useT()
  const [entry, setEntry] = useState({ name: house.name, address: house.address ?? '' })
  // Told on Home: there it must not sound as if a door had failed.
  const request = useSaving(t('notif.sync.failed'))

  const save = () =>
    request.run(async () => {
      const edited = { name: entry.name.trim(), address: entry.address.trim() }
      if (!edited.name) throw new FormError(t('house.error.name'))
      const { data } = await housesAPI.updateHouse(house.id, edited)
      useHouseStore.getState().updateHouse(usableHouse({ ...house, ...data }))
      onClose()
      return 'leaving'
    })

  return (
    <AppModal
      visible
      onRequestClose={onClose}
      title={t('house.menu.edit')}
      style={{ gap: space.sm }}
      actions={<CancelOr title={t('common.save')} loading={request.busy} onPress={save} onCancel={onClose} />}
    >
      <HouseFields value={entry} onChange={setEntry} onSubmit={save} isSaving={request.busy} />
      <RequestError request={request} />
    </AppModal>
  )
}
