import { Stack } from 'expo-router'
import { GestureHandlerRootView } from 'react-native-gesture-handler'
import { useAppFonts } from '@/ui/app-fonts'

export default function Gallery() {
  const ready = useAppFonts()
  return (
    <GestureHandlerRootView>
      {ready && <Stack screenOptions={{ headerShown: false }} />}
    </GestureHandlerRootView>
  )
}
