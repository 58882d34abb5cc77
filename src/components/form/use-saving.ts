import { useEffect, useRef } from 'react'
import { lockPassed } from '@/core/session/app-lock'
import { currentSession } from '@/core/session/auth-store'
import { afterTimeInFront } from '@/lib/time-in-front'
import { type Request, useBusy } from '@/lib/use-busy'
import { useSettings } from '@/settings/settings-store'
import { useStore } from '@/store/device-store'
import { problemText } from './request-error'

/** `useBusy` for what people take for saved once they have left the form: a failure is then told as a toast. */
export function useSaving(fallback?: string): Request {
  const request = useBusy()
  const isOpen = useRef(false)
  useEffect(() => {
    isOpen.current = true
    return () => {
      isOpen.current = false
    }
  }, [])

  const run: Request['run'] = save => {
    const session = currentSession()
    const tellIfLeft = async (failure: unknown) => {
      // The lock hides each form as if it had been left. The one for the first house shows before the lock is passed.
      if (!isOpen.current && useSettings.getState().appLock) await lockPassed()
      // Whoever signs in next has saved nothing.
      if (!isOpen.current && session === currentSession())
        useStore.getState().showToast(problemText(failure, fallback))
    }
    return request.run(() =>
      save().catch(failure => {
        // While the app is away, a toast would come and go unseen.
        afterTimeInFront(0, () => void tellIfLeft(failure))
        throw failure
      }),
    )
  }
  return { ...request, run }
}
