/*
 * Keeps a copy of four unlock settings while they are being edited. The copy starts from the
 * settings store, `change` merges parts into it, and `save` writes all four back, but only if one
 * of them differs from what is stored.
 */
import { useState } from 'react'
import { useShallow } from 'zustand/react/shallow'
import { tr } from '@/i18n/lookup'
import { type Settings, useSettings } from '@/settings/settings-store'
import { useStore } from '@/store/device-store'
import { registerPhoneKey } from '../settings/phone-key'

export type UnlockDraft = Pick<Settings, 'bleMode' | 'handsFreeStrategy' | 'nearTarget' | 'rssiThreshold'>

/** What has been chosen on the page, and is stored only when the person saves it. */
export function useUnlockDraft() {
  // The selector builds a new object on each call; without the shallow comparison it would count
  // as changed every time.
  const stored = useSettings(
    useShallow(({ bleMode, handsFreeStrategy, nearTarget, rssiThreshold }) => ({
      bleMode,
      handsFreeStrategy,
      nearTarget,
      rssiThreshold,
    })),
  )
  const [draft, setDraft] = useState<UnlockDraft>(stored)
  const change = (part: Partial<UnlockDraft>) => setDraft(draft => ({ ...draft, ...part }))

  // A distance that was measured meanwhile is newer than the one chosen here.
  const [measured, setMeasured] = useState(stored.rssiThreshold)
  // Set while rendering, so the old distance isn't shown first. If the stored one goes from -70 to
  // -62, the draft takes -62 and keeps its other fields; the next pass finds both equal and stops.
  if (measured !== stored.rssiThreshold) {
    setMeasured(stored.rssiThreshold)
    change({ rssiThreshold: stored.rssiThreshold })
  }

  const save = () => {
    const isDirty = (Object.keys(draft) as (keyof UnlockDraft)[]).some(
      field => draft[field] !== stored[field],
    )
    if (isDirty) store(draft)
  }
  return { draft, change, save }
}

function store({ bleMode, handsFreeStrategy, nearTarget, rssiThreshold }: UnlockDraft) {
  const settings = useSettings.getState()
  settings.setBleMode(bleMode)
  settings.setHandsFreeStrategy(handsFreeStrategy)
  settings.setNearTarget(nearTarget)
  settings.setRssiThreshold(rssiThreshold)
  registerPhoneKey()
  useStore.getState().showToast(tr('settings.saved'))
}
