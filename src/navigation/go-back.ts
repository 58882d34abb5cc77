import { useNavigation, useRouter } from 'expo-router'

/**
 * Leads from a page to the one before, or home when the app was opened at this page. Does nothing once the page has
 * been left: a second press or a late answer would close another one.
 */
export function useGoBack() {
  const router = useRouter()
  const navigation = useNavigation()
  return () => {
    if (!navigation.isFocused()) return
    if (router.canGoBack()) router.back()
    else router.replace('/')
  }
}
