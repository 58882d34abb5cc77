import { Text, View } from 'react-native'
import { hasRtlLetter } from '@/i18n/direction'
import { Icon } from './icon'
import { initial, paletteIndex } from './name-mark'
import { fontFamily, useTheme } from './theme'

interface AvatarProps {
  name: string
  size?: number
  color?: string
}

/** Stands beside the name, so it says nothing to a screen reader. */
export function Avatar({ name, size = 40, color }: AvatarProps) {
  const { c } = useTheme()
  const letter = initial(name)
  return (
    <View
      aria-hidden
      style={{
        width: size,
        height: size,
        borderRadius: size / 2,
        backgroundColor: color ?? c.avatarPalette[paletteIndex(name, c.avatarPalette.length)],
        alignItems: 'center',
        justifyContent: 'center',
      }}
    >
      {letter ? (
        <Text
          allowFontScaling={false}
          style={{
            color: c.onAccent,
            fontSize: Math.round(size * 0.4),
            fontFamily: hasRtlLetter(letter) ? fontFamily.faBold : fontFamily.bodyBold,
            textAlign: 'center',
            includeFontPadding: false,
          }}
        >
          {letter}
        </Text>
      ) : (
        <Icon name="person" size={Math.round(size * 0.45)} color={c.onAccent} />
      )}
    </View>
  )
}
