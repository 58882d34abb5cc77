import { useT } from '@/i18n/lookup'
import { useStore } from '@/store/device-store'
import { useHouseStore } from '@/store/house-store'

/** Why there is nothing to show yet: the last load has failed, or that of the houses, without which no hub has a place. */
export function useLoadError(): string | null {
  const { t } = useT()
  const error = useStore(state => state.error)
  const lacksHouses = useHouseStore(({ houses, syncFailed }) => houses.length === 0 && syncFailed)
  return error ?? (lacksHouses ? t('toast.loadFailed') : null)
}
