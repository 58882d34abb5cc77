/*
 * Shows badges, glyphs and loading skeletons, with a tab bar below that works without a real
 * navigator. The bar gets routes, descriptors and a navigation object built here from one table; a
 * press comes back through `navigate`, which moves the local index, and the new index goes down
 * again as the bar's state.
 */
import { useState } from 'react'
import { useRowDir, useT } from '@/i18n/i18n'
import {
  Badge,
  BeaconGlyph,
  DoorGlyph,
  Dot,
  GlassCard,
  GlassScreen,
  GlassTabBar,
  LockGlyph,
  ReachBadge,
} from '@/ui/glass'
import { Icon, type IconName } from '@/ui/icon'
import { MciIcon } from '@/ui/icon-subset'
import { WebNativeOnlyNote } from '@/ui/native-only'
import { LockCardSkeleton } from '@/ui/Skeleton'
import { space, useTheme } from '@/ui/theme'

/**
 * The name is route name, route key and descriptor key in one, so it must be unique. The icon is
 * the filled form, from which the outline form is derived.
 */
const tabs: {
  name: string
  title: 'tab.home' | 'tab.activity' | 'tab.people' | 'tab.settings'
  icon: IconName
}[] = [
  { name: 'index', title: 'tab.home', icon: 'home' },
  { name: 'activity', title: 'tab.activity', icon: 'time' },
  { name: 'people', title: 'tab.people', icon: 'people' },
  { name: 'profile', title: 'tab.settings', icon: 'settings' },
]

export default function Marks() {
  const { c } = useTheme()
  const { t } = useT()
  // The hook is called while the object is built, so this has to stay at the top level of the
  // component. `as const` keeps 'center' a literal, as the style type demands.
  const row = { flexDirection: useRowDir(), alignItems: 'center', gap: space.md } as const
  const [index, setIndex] = useState(0)
  return (
    <>
      <GlassScreen tabBar contentStyle={{ gap: space.lg }}>
        <GlassCard style={[row, { padding: space.lg, flexWrap: 'wrap' }]}>
          <ReachBadge />
          <ReachBadge via="online" size={13} />
          <Badge label="1" />
          <Badge label="128" color={c.accent} />
          <Dot color={c.ok} size={10} />
          <BeaconGlyph size={28} color={c.accent} />
          <DoorGlyph size={24} color={c.text} />
          <DoorGlyph size={12} color={c.text} />
          <LockGlyph size={24} color={c.text} />
          <Icon name="lock-closed-outline" size={24} color={c.text} />
          <MciIcon name="wifi-strength-2-lock" size={24} color={c.text} />
        </GlassCard>
        <WebNativeOnlyNote />
        <LockCardSkeleton />
        <LockCardSkeleton />
      </GlassScreen>
      <GlassTabBar
        state={{ routes: tabs.map(({ name }) => ({ name, key: name })), index }}
        descriptors={Object.fromEntries(
          tabs.map(({ name, title, icon }) => [
            name,
            {
              options: {
                title: t(title),
                // `focused` is split off to choose the glyph, and the rest goes to the icon:
                // 'home' when focused, otherwise 'home-outline'. The cast hides a missing outline
                // from the type check, so a new tab needs an icon that has both.
                tabBarIcon: ({ focused, ...style }) => (
                  <Icon name={focused ? icon : (`${icon}-outline` as IconName)} {...style} />
                ),
              },
            },
          ]),
        )}
        navigation={{
          // Answers that nobody stopped the press; by React Navigation's convention, true would
          // hold the tab back.
          emit: () => ({ defaultPrevented: false }),
          // Turns a name into its place in the table: 'people' gives 2. A name not in the table
          // would give -1.
          navigate: name => setIndex(tabs.findIndex(tab => tab.name === name)),
        }}
      />
    </>
  )
}
