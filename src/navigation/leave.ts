import { type Href, useIsFocused, useNavigation, useRouter } from 'expo-router'
import { useEffect, useEffectEvent, useState } from 'react'
import { useGoBack } from './go-back'

/**
 * Closes a page whose work is done: now, or when people come back to it, for an answer may come while another page or
 * the app lock covers it. Leads to the page before, or to `next`: back to it where it lies below, else in place of this
 * page. What has been closed already closes nothing else.
 */
export function useLeave() {
  const router = useRouter()
  const navigation = useNavigation()
  const goBack = useGoBack()
  const isFocused = useIsFocused()
  const [exit, setExit] = useState<{ next?: Href }>()

  const take = useEffectEvent(({ next }: { next?: Href }) => {
    // Covered in this very moment: the page's return asks again.
    if (!navigation.isFocused()) return
    setExit(undefined)
    if (next) router.dismissTo(next)
    else goBack()
  })
  useEffect(() => {
    if (exit && isFocused) take(exit)
  }, [exit, isFocused])

  return (next?: Href) => setExit({ next })
}
