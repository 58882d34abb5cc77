import { useIsFocused } from 'expo-router'
import { useEffect, useEffectEvent, useState } from 'react'
import { mergeQuickOrder } from '@/model/doors/tile-order'
import { usePageBackPress } from '@/navigation/back-press'
import { haptics } from '@/platform'
import { useSettings } from '@/settings/settings-store'
import { useSelectedHouse } from '@/store/house-store'

const pinned = () => useSettings.getState().quickOrder

/** Keeps a new order of doors; those of other houses stay as they were. */
export const keepOrder = (keys: string[]) =>
  useSettings.getState().setQuickOrder(mergeQuickOrder(pinned(), keys))

/** The mode in which the doors are put into order. `keys` are those of the doors as they stand now. */
export function useArranging(keys: string[]) {
  const [arranging, setArranging] = useState(false)
  /** Moves on with each end: the tiles are then laid out anew, in their new order. */
  const [round, setRound] = useState(0)
  const isFocused = useIsFocused()
  const houseId = useSelectedHouse()?.id

  function stop() {
    setArranging(false)
    if (arranging) setRound(round + 1)
  }

  // A door that stands where it does only because of its last use would move at the next opening.
  const pinAll = useEffectEvent(() => {
    if (keys.some(key => !pinned().includes(key))) keepOrder(keys)
  })
  useEffect(() => {
    if (!arranging) return
    haptics.impact('medium')
    pinAll()
  }, [arranging])

  const leave = useEffectEvent(stop)
  // biome-ignore lint/correctness/useExhaustiveDependencies: another house or another page ends it
  useEffect(() => leave, [isFocused, houseId])
  usePageBackPress(arranging, stop)

  return { arranging, round, start: () => setArranging(true), stop }
}
