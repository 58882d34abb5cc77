import { type Href, router } from 'expo-router'

const TABS = '/(app)/(tabs)'

export const isTabRoute = (path: string) =>
  path === TABS || path.startsWith(`${TABS}/`) || path.startsWith(`${TABS}?`)

/** Opens a page from wherever the app stands. A tab is gone back to: another copy of the tabs would lie above. */
export function openRoute(route: Href): void {
  const path = typeof route === 'string' ? route : route.pathname
  if (!isTabRoute(path)) router.push(route)
  else if (router.canDismiss()) router.dismissTo(route)
  else router.navigate(route)
}
