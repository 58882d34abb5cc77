import { Tabs } from 'expo-router/js-tabs'
import { useT } from '@/i18n/i18n'
import { useTheme } from '@/ui/theme'

export function TabsLayout() {
  const { c } = useTheme()
  const { t } = useT()
  return (
    <Tabs screenOptions={{ headerShown: false, animation: 'none', sceneStyle: { backgroundColor: c.bg } }}>
      <Tabs.Screen name="index" options={{ title: t('tab.home') }} />
      <Tabs.Screen name="activity" options={{ title: t('tab.activity') }} />
      <Tabs.Screen name="people" options={{ title: t('tab.people') }} />
      <Tabs.Screen name="profile" options={{ title: t('tab.settings') }} />
    </Tabs>
  )
}
