import { useRouter } from 'expo-router'
import { useEffect, useLayoutEffect, useState } from 'react'
import { tr } from '@/i18n/lookup'
import { HOME } from '@/navigation/home'
import { handleLink } from '@/services/requests/unlock-requests'
import { useStore } from '@/store/device-store'

/** The list of hubs may still be on its way. */
const NOT_FOUND_MS = 4000

/** Takes the place of a page that somebody must not come back to: it would open its door again. */
export function useLeaveForHome() {
  const router = useRouter()
  return () => router.dismissTo(HOME)
}

/** Asks for a hub as soon as it is known, once. Answers whether that has happened. */
export function useOutsideRequest(moduleId: string | undefined, link: string | undefined): boolean {
  const leave = useLeaveForHome()
  const [isAsked, setAsked] = useState(false)
  // What the phone remembers from the last run tells neither which hubs are online nor which gates stand open. Once the
  // first load has begun, the request waits for it.
  const hasLoad = useStore(state => state.accessRefreshing || state.hubsTold || state.error !== null)

  // Before the page shows: behind the app lock it may have waited until nobody wants its door any more.
  // biome-ignore lint/correctness/useExhaustiveDependencies: leaving is the same at any time
  useLayoutEffect(() => {
    if (moduleId === undefined || isAsked || !hasLoad) return
    setAsked(true)
    // Without a number the page was not opened by a link to the app: in a browser any web page could lead here.
    if (link === undefined || !handleLink(link, moduleId)) leave()
  }, [moduleId, link, isAsked, hasLoad])

  const isMissing = moduleId === undefined && !isAsked
  // biome-ignore lint/correctness/useExhaustiveDependencies: leaving is the same at any time
  useEffect(() => {
    if (!isMissing) return
    const timer = setTimeout(() => {
      useStore.getState().showToast(tr('unlock.deviceNotFound'))
      leave()
    }, NOT_FOUND_MS)
    return () => clearTimeout(timer)
  }, [isMissing])

  return isAsked
}
