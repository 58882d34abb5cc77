import { Manrope_500Medium } from '@expo-google-fonts/manrope/500Medium'
import { Manrope_600SemiBold } from '@expo-google-fonts/manrope/600SemiBold'
import { Manrope_700Bold } from '@expo-google-fonts/manrope/700Bold'
import { Sora_700Bold } from '@expo-google-fonts/sora/700Bold'
import { Sora_800ExtraBold } from '@expo-google-fonts/sora/800ExtraBold'
import { Vazirmatn_500Medium } from '@expo-google-fonts/vazirmatn/500Medium'
import { Vazirmatn_600SemiBold } from '@expo-google-fonts/vazirmatn/600SemiBold'
import { Vazirmatn_700Bold } from '@expo-google-fonts/vazirmatn/700Bold'
import { Vazirmatn_800ExtraBold } from '@expo-google-fonts/vazirmatn/800ExtraBold'
import { useFonts } from 'expo-font'
import { iconFont } from './icon'

/** True once the faces are there, or can't be had: then the phone's own fonts must do. */
export function useAppFonts(): boolean {
  const [loaded, error] = useFonts({
    Sora_700Bold,
    Sora_800ExtraBold,
    Manrope_500Medium,
    Manrope_600SemiBold,
    Manrope_700Bold,
    Vazirmatn_500Medium,
    Vazirmatn_600SemiBold,
    Vazirmatn_700Bold,
    Vazirmatn_800ExtraBold,
    ...iconFont,
  })
  return loaded || error !== null
}
