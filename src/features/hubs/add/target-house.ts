import { useState } from 'react'
import { canAddDevicesTo } from '@/model/people-rules/house-members'
import { useStore } from '@/store/device-store'
import { useHouseStore } from '@/store/house-store'

/** The houses that may get a device, and the one that does: as chosen here, else the one that the app shows. */
export function useTargetHouse() {
  const houses = useHouseStore(state => state.houses)
  const selectedId = useHouseStore(state => state.selectedId)
  const hasHubs = useStore(({ modules }) => modules.some(({ houseId }) => houseId === selectedId))
  const [choice, setChoice] = useState({ id: selectedId, selectedId })
  // A house that is added on the way gets selected, and is meant; one whose first doors come meanwhile isn't.
  if (selectedId !== choice.selectedId) setChoice({ id: hasHubs ? choice.id : selectedId, selectedId })

  const eligible = houses.filter(canAddDevicesTo)
  const find = (id: number | null) => eligible.find(house => house.id === id)
  return {
    eligible,
    house: find(choice.id) ?? find(selectedId) ?? eligible[0],
    choose: (id: number) => setChoice({ id, selectedId }),
  }
}
