import type { ReactNode } from 'react'
import { type StyleProp, View, type ViewStyle } from 'react-native'
import { useChevrons, useRowDir, useT } from '@/i18n/i18n'
import { AppText } from './app-text'
import { Icon } from './icon'
import { PressableScale } from './pressable-scale'
import { glassSurface, radius, useTheme } from './theme'

interface DetailHeaderProps {
  title: string
  titleLines?: number
  subtitle?: ReactNode
  onBack?(): void
  right?: ReactNode
  style?: StyleProp<ViewStyle>
}

export function DetailHeader({ title, titleLines = 1, subtitle, onBack, right, style }: DetailHeaderProps) {
  const theme = useTheme()
  const { t } = useT()
  const { back } = useChevrons()
  return (
    <View style={[{ flexDirection: useRowDir(), alignItems: 'center', gap: 12, marginBottom: 13 }, style]}>
      {onBack && (
        <PressableScale
          onPress={onBack}
          hitSlop={8}
          role="button"
          aria-label={t('common.back')}
          style={[
            glassSurface(theme, radius.full),
            { width: 42, height: 42, alignItems: 'center', justifyContent: 'center' },
          ]}
        >
          <Icon name={back} size={20} color={theme.c.text} />
        </PressableScale>
      )}
      <View style={{ flex: 1, minWidth: 0 }}>
        <AppText
          variant="heading"
          weight="bold"
          numberOfLines={titleLines}
          style={{ fontSize: 19, lineHeight: 26 }}
        >
          {title}
        </AppText>
        {typeof subtitle === 'string' ? (
          <AppText
            variant="caption"
            color={theme.c.textDim}
            numberOfLines={2}
            style={{ fontSize: 11.5, lineHeight: 15 }}
          >
            {subtitle}
          </AppText>
        ) : (
          subtitle
        )}
      </View>
      {right}
    </View>
  )
}
