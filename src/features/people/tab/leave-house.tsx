import { useT } from '@/i18n/lookup'
import type { House } from '@/model/records/house'
import { useStore } from '@/store/device-store'
import { space } from '@/ui/theme'
import { AskingButton } from '../asking-button'

/** For a member who wants to go. */
export function LeaveHouse({ house, onLeft }: { house: House; onLeft(): void }) {
  const { t } = useT()
  return (
    <AskingButton
      title={t('people.leaveHouse')}
      variant="danger"
      style={{ marginTop: space.lg }}
      about={house.name}
      question={t('people.leaveHouse.confirm', { name: house.name })}
      onConfirm={async () => {
        if (await useStore.getState().leaveHouse(house.id)) onLeft()
      }}
    />
  )
}
