import { useShallow } from 'zustand/react/shallow'
import { useAuthStore } from '@/core/session/auth-store'
import { useSettings } from '@/settings/settings-store'
import { useHouseStore } from '@/store/house-store'
import type { Standing } from './route-guard'

export function useStanding(): Standing {
  const auth = useAuthStore(
    useShallow(({ isAuthenticated, needsProfile, needsPasswordPrompt, pendingResetToken }) => ({
      isAuthenticated,
      needsProfile,
      needsPasswordPrompt,
      pendingResetToken,
    })),
  )
  const houses = useHouseStore(
    useShallow(({ houses, checked, supported, syncFailed }) => ({
      hasHouse: houses.length > 0,
      checked,
      supported,
      syncFailed,
    })),
  )
  const onboarded = useSettings(settings => settings.onboarded)
  return { ...auth, ...houses, onboarded }
}
