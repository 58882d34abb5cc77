import { Pressable, type PressableProps, StyleSheet } from 'react-native'
import Animated from 'react-native-reanimated'
import { useChevrons } from '@/i18n/direction'
import { useT } from '@/i18n/lookup'
import { Icon } from './icon'
import { usePressScale } from './press-scale'
import { glassSurface, radius, useTheme } from './theme'

export function BackButton({ style, onPressIn, onPressOut, ...pressable }: Omit<PressableProps, 'children'>) {
  const theme = useTheme()
  const { t } = useT()
  const { back } = useChevrons()
  const { scaled, press } = usePressScale(0.94, { onPressIn, onPressOut })
  return (
    <Pressable
      hitSlop={10}
      role="button"
      aria-label={t('common.back')}
      {...pressable}
      {...press}
      style={typeof style === 'function' ? undefined : style}
    >
      <Animated.View style={[styles.disc, glassSurface(theme, radius.full), scaled]}>
        <Icon name={back} size={20} color={theme.c.text} />
      </Animated.View>
    </Pressable>
  )
}

const styles = StyleSheet.create({
  disc: { width: 42, height: 42, alignItems: 'center', justifyContent: 'center' },
})
