import { Stack } from 'expo-router'
import type { ComponentProps } from 'react'
import { useTheme } from '@/ui/theme'

/** Pages without a header, on the theme's background. */
export function PlainStack(
  stack: Pick<ComponentProps<typeof Stack>, 'activityEnabled' | 'screenLayout' | 'children'>,
) {
  const { c } = useTheme()
  return <Stack {...stack} screenOptions={{ headerShown: false, contentStyle: { backgroundColor: c.bg } }} />
}
