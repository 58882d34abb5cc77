import { Image } from 'expo-image'
import { Tabs } from 'expo-router/js-tabs'
import type { ComponentProps } from 'react'
import { StyleSheet, View } from 'react-native'
import type { TextKey } from '@/i18n/dictionaries/dictionary'
import { useT } from '@/i18n/lookup'
import { useInsets } from '@/platform'
import { TapShield } from '@/ui/settled'
import { GlassTabBar } from '@/ui/tab-bar'
import { GLASS_TAB_CLEARANCE, TAB_ICON_SIZE } from '@/ui/tab-bar-size'
import { useTheme } from '@/ui/theme'
import { BehindLock, useIsLocked } from '../signed-in/app-lock-gate'

const TABS: { name: string; title: TextKey; icon: number }[] = [
  { name: 'index', title: 'tab.home', icon: require('../../../assets/icons/home-icon.svg') },
  { name: 'activity', title: 'tab.activity', icon: require('../../../assets/icons/activityicon.svg') },
  { name: 'people', title: 'tab.people', icon: require('../../../assets/icons/peopleicon.svg') },
  { name: 'profile', title: 'tab.settings', icon: require('../../../assets/icons/settingsicon.svg') },
]

export function TabsLayout() {
  const { c } = useTheme()
  const { t } = useT()
  return (
    <Tabs
      activityEnabled
      screenLayout={({ children }) => <BehindLock>{children}</BehindLock>}
      backBehavior="initialRoute"
      tabBar={props => <TabBar {...props} />}
      screenOptions={{ headerShown: false, animation: 'none', sceneStyle: { backgroundColor: c.bg } }}
    >
      {TABS.map(({ name, title, icon }) => (
        <Tabs.Screen
          key={name}
          name={name}
          options={{
            title: t(title),
            tabBarIcon: ({ color }) => <TabIcon source={icon} color={String(color)} />,
          }}
        />
      ))}
    </Tabs>
  )
}

const TabIcon = ({ source, color }: { source: number; color: string }) => (
  <Image
    source={source}
    tintColor={color}
    contentFit="contain"
    transition={null}
    style={{ width: TAB_ICON_SIZE, height: TAB_ICON_SIZE }}
  />
)

type TabBarProps = Parameters<NonNullable<ComponentProps<typeof Tabs>['tabBar']>>[0]

/** The router names tabs by their keys, the design kit's bar by their names. */
function TabBar({ state, descriptors, emitter, navigateToTab }: TabBarProps) {
  const isLocked = useIsLocked()
  const navigate = (name: string) => {
    const route = state.routes.find(route => route.name === name)
    if (route) navigateToTab(route.key)
  }
  const { bottom } = useInsets()
  const isHome = state.routes[state.index]?.name === 'index'
  return isLocked ? null : (
    <>
      <GlassTabBar
        state={state}
        descriptors={descriptors}
        navigation={{ emit: event => emitter.emit(event), navigate }}
      />
      {/* For whoever comes back to the tabs, not from one to the next. Doors can be held at once. */}
      <View
        style={[
          StyleSheet.absoluteFill,
          styles.shield,
          isHome && { top: 'auto', height: bottom + GLASS_TAB_CLEARANCE },
        ]}
      >
        <TapShield />
      </View>
    </>
  )
}

const styles = StyleSheet.create({ shield: { pointerEvents: 'box-none' } })
