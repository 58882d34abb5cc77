import { useIsFocused } from 'expo-router'
import { useEffect, useState } from 'react'
import { useStore } from 'zustand'
import type { ParkingTarget } from '@/model/doors/parking-setup'
import { usePageBackPress } from '@/navigation/back-press'
import { ParkingPairing } from './pairing'
import type { ParkingUserAction } from './pairing-state'

/** Runs the pairing of a page, which it leaves by `leave`. */
export function useParkingPairing(target: ParkingTarget, leave: () => void) {
  const [pairing] = useState(() => new ParkingPairing(target))
  const state = useStore(pairing.state)
  const isFocused = useIsFocused()
  useEffect(() => (isFocused ? pairing.show() : undefined), [isFocused, pairing])

  const onAction = (action: ParkingUserAction) => {
    if (pairing.act(action) === 'leave') leave()
  }
  usePageBackPress(true, () => onAction('back'))
  return { ...state, onAction, onSelectProfile: (id: string) => pairing.selectProfile(id) }
}
