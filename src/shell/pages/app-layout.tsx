import { Stack } from 'expo-router'
import { type ReactElement, useEffect } from 'react'
import { useAuthStore } from '@/core/session/auth-store'
import { AlarmOverlay } from '@/features/alarm/alarm-overlay'
import { NearUnlockPrompt } from '@/features/arrival/near-unlock-prompt'
import { FwBannerFrame } from '@/features/firmware/fw-banner-frame'
import { useAutoUnlock } from '@/services/arrival/auto-unlock'
import { useNearNotify } from '@/services/arrival/near-notify'
import { useUnlockTargetSync } from '@/services/handover/unlock-targets'
import { BlurTargetProvider, BlurTargetSurface } from '@/ui/backdrop/blur-target'
import { SheetHost } from '@/ui/overlays/sheet-host'
import { TapShield } from '@/ui/settled'
import { EntryPrompts, useEntryPrompts } from '../entry/entry-prompts'
import { AppLockGate, BehindLock } from '../signed-in/app-lock-gate'
import { startSignedInWork } from '../signed-in/signed-in-work'
import { Toast } from '../signed-in/toast'
import { UnlockResultModal } from '../signed-in/unlock-result-modal'
import { PlainStack } from './plain-stack'

/** The signed-in app. Nothing of it is left on the screen while the guard leads somebody out. */
export function AppLayout() {
  return useAuthStore(auth => auth.isAuthenticated) ? <SignedInShell /> : null
}

function SignedInShell() {
  useEffect(startSignedInWork, [])
  useAutoUnlock()
  useNearNotify()
  useUnlockTargetSync()
  const prompts = useEntryPrompts()

  return (
    <BlurTargetProvider>
      {/* The shell's own dialogs stand above the toast, those of the pages below it. */}
      <SheetHost>
        <SheetHost>
          <BlurTargetSurface>
            <FwBannerFrame>
              {/* Pages that are covered rest until they come back. */}
              <PlainStack activityEnabled screenLayout={pageLayout}>
                {/* They hold edits, which a page that rests can't guard. */}
                <Stack.Screen name="device-advanced" activityEnabled={false} />
                <Stack.Screen name="list/[id]" activityEnabled={false} />
                <Stack.Screen name="user/[id]" activityEnabled={false} />
              </PlainStack>
            </FwBannerFrame>
          </BlurTargetSurface>
        </SheetHost>
        <AppLockGate>
          <Toast />
          <NearUnlockPrompt />
          <UnlockResultModal />
          <AlarmOverlay />
          <EntryPrompts {...prompts} />
        </AppLockGate>
      </SheetHost>
    </BlurTargetProvider>
  )
}

const pageLayout = ({ route, children }: { route: { name: string }; children: ReactElement }) =>
  // The tabs are behind the lock each by itself: a hidden navigator forgets which one was open.
  route.name === '(tabs)' ? (
    children
  ) : (
    <BehindLock>
      {children}
      {/* Where a link opens a door, the door can be held as soon as it is there, as on Home. */}
      {route.name !== 'unlock' && <TapShield />}
    </BehindLock>
  )
