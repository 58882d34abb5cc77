import { useStore } from '@/store/device-store'
import { useHouseStore } from '@/store/house-store'

/** Until the server has told which houses and hubs there are, and who has access, nobody may be said to have none. */
export function useAwaitsLoad(): boolean {
  const hubsTold = useStore(state => state.hubsTold)
  const awaitsHouses = useHouseStore(
    ({ houses, checked, syncFailed }) => houses.length === 0 && (!checked || syncFailed),
  )
  return awaitsHouses || !hubsTold
}
