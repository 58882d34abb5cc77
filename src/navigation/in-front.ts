import { useIsFocused } from 'expo-router'
import { useRouteNode } from 'expo-router/build/Route'

/**
 * Whether the page around the caller is the one that people see. A covered page stays drawn, and what it shows above
 * the pages would stay with it. What a layout places belongs to no page, so nothing covers it.
 */
export function useInFront(): boolean {
  const focused = useIsFocused()
  return useRouteNode()?.type === 'layout' || focused
}
