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
    const { key, routes = [], index = 0 } = navigation.getState() ?? {}
    if (next) router.dismissTo(next)
    // A page that is just being opened will lie above this one: the router must know which one to close.
    else if (index > 0)
      navigation.dispatch({ type: 'POP', payload: { count: 1 }, target: key, source: routes[index]?.key })
    else goBack()
  })
  useEffect(() => {
    if (exit && isFocused) take(exit)
  }, [exit, isFocused])

  return (next?: Href) => setExit({ next })
}
