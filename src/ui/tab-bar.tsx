import { type ReactNode, useEffect, useState } from 'react'
import { Pressable, type StyleProp, StyleSheet, View, type ViewStyle } from 'react-native'
import Animated, { useAnimatedStyle, useSharedValue, withTiming } from 'react-native-reanimated'
import { useT } from '@/i18n/lookup'
import { haptics, useInsets } from '@/platform'
import { AppText } from './app-text'
import { GlassBackdrop, useGlassBackdrop } from './backdrop/glass-backdrop'
import { MirroredRow } from './mirrored-row'
import { EASE_IN_OUT } from './motion'
import { GLASS_BAR_GAP, GLASS_BAR_HEIGHT, TAB_ICON_SIZE } from './tab-bar-size'
import { radius, space, useTheme } from './theme'

interface TabRoute {
  key: string
  name: string
}

interface TabOptions {
  title?: string
  tabBarIcon?(icon: { focused: boolean; color: string; size: number }): ReactNode
}

export interface GlassTabBarProps {
  state: { routes: readonly TabRoute[]; index: number }
  descriptors: Readonly<Record<string, { options: TabOptions }>>
  navigation: {
    emit(event: { type: 'tabPress'; target: string; canPreventDefault: true }): { defaultPrevented: boolean }
    navigate(name: string): void
  }
  /** Names of routes that get no tab. */
  hidden?: readonly string[]
}

/** Floats over the tab pages, which leave room for it at their end. */
export function GlassTabBar({ state, descriptors, navigation, hidden = [] }: GlassTabBarProps) {
  const { dark, c, g } = useTheme()
  const { bottom } = useInsets()
  const isBlurred = useGlassBackdrop()
  const [width, setWidth] = useState(0)

  const { isRTL } = useT()
  const tabs = state.routes.filter(route => !hidden.includes(route.name))
  const selected = state.routes[state.index]?.name
  const share = tabs.length > 0 ? width / tabs.length : 0
  const at = tabs.findIndex(tab => tab.name === selected)

  const press = (route: TabRoute) => {
    haptics.selection()
    const event = navigation.emit({ type: 'tabPress', target: route.key, canPreventDefault: true })
    if (route.name !== selected && !event.defaultPrevented) navigation.navigate(route.name)
  }

  return (
    <View
      style={[
        styles.bar,
        {
          bottom: bottom + GLASS_BAR_GAP,
          // Else the page's texts would show between the names.
          backgroundColor: isBlurred ? 'transparent' : c.surface,
          borderColor: g.border,
          borderTopColor: g.spec,
          boxShadow: `0px 8px 32px rgba(0,0,0,${dark ? 0.5 : 0.15})`,
        },
      ]}
    >
      <GlassBackdrop intensity="bar" radius={radius.full} />
      <MirroredRow
        role="tablist"
        style={styles.row}
        onLayout={event => setWidth(event.nativeEvent.layout.width)}
      >
        {share > 0 && <Highlight share={share} position={isRTL && at >= 0 ? tabs.length - 1 - at : at} />}
        {tabs.map(route => (
          <Tab
            key={route.key}
            {...descriptors[route.key]?.options}
            focused={route.name === selected}
            onPress={() => press(route)}
          />
        ))}
      </MirroredRow>
    </View>
  )
}

interface HighlightProps {
  share: number
  /** Counted from the left; below 0 without a selected tab. */
  position: number
  style?: StyleProp<ViewStyle>
}

/** Slides to the selected tab, and appears there when it was not to be seen. */
function Highlight({ share, position, style }: HighlightProps) {
  const { dark, g } = useTheme()
  const x = useSharedValue(0)
  const shown = useSharedValue(0)
  useEffect(() => {
    if (position < 0) {
      shown.set(withTiming(0, { duration: 150 }))
      return
    }
    const target = position * share
    x.set(shown.get() === 0 ? target : withTiming(target, { duration: 250, easing: EASE_IN_OUT }))
    shown.set(withTiming(1, { duration: 150 }))
  }, [position, share, x, shown])
  const place = useAnimatedStyle(() => ({
    opacity: shown.get(),
    transform: [{ translateX: x.get() }],
  }))
  return (
    <Animated.View
      style={[
        styles.highlight,
        {
          width: share,
          backgroundColor: g.hi,
          borderTopColor: dark ? 'rgba(255,255,255,0.14)' : 'rgba(255,255,255,0.9)',
        },
        place,
        style,
      ]}
    />
  )
}

interface TabProps extends TabOptions {
  focused: boolean
  onPress(): void
  style?: StyleProp<ViewStyle>
}

function Tab({ title, tabBarIcon, focused, onPress, style }: TabProps) {
  const { c, g } = useTheme()
  const color = focused ? g.hiTint : c.textDim
  return (
    <Pressable
      role="tab"
      aria-selected={focused}
      aria-label={title}
      onPress={onPress}
      style={[styles.tab, style]}
    >
      {tabBarIcon?.({ focused, color, size: TAB_ICON_SIZE })}
      {title !== undefined && (
        <AppText
          variant="caption"
          weight={focused ? 'semi' : 'regular'}
          color={color}
          center
          numberOfLines={1}
          maxFontSizeMultiplier={1.2}
          style={{ fontSize: 10.5, lineHeight: 15 }}
        >
          {title}
        </AppText>
      )}
    </Pressable>
  )
}

const styles = StyleSheet.create({
  bar: {
    position: 'absolute',
    left: space.lg,
    right: space.lg,
    height: GLASS_BAR_HEIGHT,
    padding: 3,
    borderWidth: 1,
    borderRadius: radius.full,
  },
  row: { flex: 1 },
  highlight: {
    position: 'absolute',
    top: 0,
    left: 0,
    height: 56,
    borderRadius: radius.full,
    borderTopWidth: 1,
    boxShadow: '0px 2px 6px rgba(0,0,0,0.12)',
  },
  tab: {
    flex: 1,
    minHeight: 48,
    gap: 1,
    alignItems: 'center',
    justifyContent: 'center',
    borderRadius: radius.full,
  },
})
