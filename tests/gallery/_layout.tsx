import { Stack } from 'expo-router'
import { useAppFonts } from '@/ui/app-fonts'

export default function Layout() {
  return useAppFonts() ? <Stack screenOptions={{ headerShown: false }} /> : null
}
