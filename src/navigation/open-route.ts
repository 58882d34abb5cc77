import { type Href, router } from 'expo-router'
import { HOME } from './home'

export const isTabRoute = (path: string) =>
  path === HOME || path.startsWith(`${HOME}/`) || path.startsWith(`${HOME}?`)

/** Opens a page from wherever the app stands. A tab is gone back to: another copy of the tabs would lie above. */
export function openRoute(route: Href): void {
  const path = typeof route === 'string' ? route : route.pathname
  if (!isTabRoute(path)) router.push(route)
  else if (router.canDismiss()) router.dismissTo(route)
  else router.navigate(route)
}
