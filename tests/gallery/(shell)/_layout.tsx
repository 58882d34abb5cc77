import { Stack } from 'expo-router'
import { BlurTargetProvider, BlurTargetSurface } from '@/ui/backdrop/blur-target'
import { SheetHost } from '@/ui/overlays/GlassSheet'

/** Nested like the signed-in app, so that sheets can blur the pages behind them. */
export default function Shell() {
  return (
    <BlurTargetProvider>
      <SheetHost>
        <BlurTargetSurface>
          <Stack screenOptions={{ headerShown: false }} />
        </BlurTargetSurface>
      </SheetHost>
    </BlurTargetProvider>
  )
}
