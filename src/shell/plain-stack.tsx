import { Stack } from 'expo-router'
import { useTheme } from '@/ui/theme'

/** Pages without a header, on the theme's background. */
export function PlainStack() {
  const { c } = useTheme()
  return <Stack screenOptions={{ headerShown: false, contentStyle: { backgroundColor: c.bg } }} />
}
