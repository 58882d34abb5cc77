import { type StyleProp, View, type ViewStyle } from 'react-native'
import { useT } from '@/i18n/lookup'
import { Icon } from '@/ui/icon'
import { PressableScale } from '@/ui/pressable-scale'
import { glassWell, radius, useTheme } from '@/ui/theme'

interface MoreButtonProps {
  /** Of the endpoint. */
  label: string
  size?: number
  onPress(): void
  style?: StyleProp<ViewStyle>
}

const TOUCH = 44

/** Takes touches around itself, too, but no more room than one sees. */
export function MoreButton({ label, size = 28, onPress, style }: MoreButtonProps) {
  const theme = useTheme()
  const { t } = useT()
  const around = Math.max(0, Math.ceil((TOUCH - size) / 2))
  return (
    <View style={[{ margin: -around }, style]}>
      <PressableScale
        scaleTo={0.9}
        role="button"
        aria-label={`${t('door.more')} · ${label}`}
        onPress={onPress}
        style={{ padding: around }}
      >
        <View
          style={[
            glassWell(theme, radius.full),
            { width: size, height: size, alignItems: 'center', justifyContent: 'center' },
          ]}
        >
          <Icon name="ellipsis-vertical" size={Math.round(0.6 * size)} color={theme.c.textDim} />
        </View>
      </PressableScale>
    </View>
  )
}
