import { create } from 'zustand'
import { tr } from '@/i18n/lookup'
import { credentials } from '@/platform'

interface AppUnlocked {
  /** The signed-in person may see and use the app. Whatever opens doors without a hold waits for it. */
  unlocked: boolean
  setUnlocked(unlocked: boolean): void
}

export const useAppUnlocked = create<AppUnlocked>()(set => ({
  unlocked: false,
  setUnlocked: unlocked => set({ unlocked }),
}))

/** Resolves as soon as the app lock is passed. */
export const lockPassed = () =>
  new Promise<void>(resolve => {
    if (useAppUnlocked.getState().unlocked) return resolve()
    const stop = useAppUnlocked.subscribe(({ unlocked }) => {
      if (!unlocked) return
      stop()
      resolve()
    })
  })

/** Lets the phone find out who holds it. A question that can't be put counts as not passed. */
export const authenticateAppLock = (prompt: string): Promise<boolean> =>
  credentials.authenticate({ prompt, cancelLabel: tr('common.cancel') }).then(
    ({ success }) => success,
    () => false,
  )

/** Whether the phone could tell who holds it. */
export const appLockAvailable = (): Promise<boolean> =>
  credentials.enrolledLevel().then(
    level => level !== 'none',
    () => false,
  )
