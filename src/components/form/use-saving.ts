import { useEffect, useRef } from 'react'
import { currentSession } from '@/core/session/auth-store'
import { type Request, useBusy } from '@/lib/use-busy'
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
    return request.run(() =>
      save().catch(failure => {
        // Whoever signs in next has saved nothing.
        if (!isOpen.current && session === currentSession())
          useStore.getState().showToast(problemText(failure, fallback))
        throw failure
      }),
    )
  }
  return { ...request, run }
}
