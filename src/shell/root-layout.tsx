import { useAppFonts } from '@/ui/app-fonts'
import { PlainStack } from './plain-stack'

export function RootLayout() {
  return useAppFonts() ? <PlainStack /> : null
}
