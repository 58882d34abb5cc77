import type { StoreApi } from 'zustand'
import { modulesInHouse } from '@/model/records/house'
import type { DeviceStore } from './device-store'
import { selectedHouse, useHouseStore } from './house-store'

/**
 * Shows the first doors that somebody gets. Whoever had to wait for an invitation may have made a house meanwhile, and
 * would see only that one, which is empty.
 */
export function turnToFirstDoors({ getState, subscribe }: StoreApi<DeviceStore>): void {
  let hadDoors = false
  // The hubs and their house come in either order.
  const look = () => {
    const { modules, hubsTold } = getState()
    const { houses, chosenId } = useHouseStore.getState()
    const withDoors = houses.filter(({ id }) => modulesInHouse(modules, id, houses).length > 0)
    const areFirst = hubsTold && !hadDoors
    hadDoors = withDoors.length > 0
    const [first] = withDoors
    const shown = selectedHouse()
    if (!areFirst || !first || !shown || withDoors.includes(shown) || shown.id === chosenId) return
    useHouseStore.setState({ selectedId: first.id })
  }
  subscribe((now, before) => now.modules !== before.modules && look())
  useHouseStore.subscribe((now, before) => now.houses !== before.houses && look())
}
