import { type StyleProp, View, type ViewStyle } from 'react-native'
import { useRowDir } from '@/i18n/direction'
import { useT } from '@/i18n/lookup'
import { useGoBack } from '@/navigation/go-back'
import { AppText } from './app-text'
import { DetailHeader } from './detail-header'
import { GlassCard } from './glass-card'
import { GlassScreen } from './glass-screen'
import { Icon } from './icon'
import { space, useTheme } from './theme'

/** In place of a page that needs the phone's radio, which a browser lacks. */
export function WebNativeOnly() {
  const { c } = useTheme()
  const { t } = useT()
  return (
    <GlassScreen>
      <DetailHeader title={t('web.nativeOnly.title')} onBack={useGoBack()} />
      <View style={{ alignItems: 'center', gap: space.lg, paddingVertical: space.xxxl }}>
        <Icon name="phone-portrait-outline" size={56} color={c.accent} />
        <AppText color={c.textDim} center>
          {t('web.nativeOnly.body')}
        </AppText>
      </View>
    </GlassScreen>
  )
}

/** The same, within a page. */
export function WebNativeOnlyNote({ bare = false, style }: { bare?: boolean; style?: StyleProp<ViewStyle> }) {
  const { c } = useTheme()
  const { t } = useT()
  const note = (
    <View style={[{ flexDirection: useRowDir(), alignItems: 'center', gap: space.md }, bare && style]}>
      <Icon name="phone-portrait-outline" size={24} color={c.accent} />
      <View style={{ flex: 1 }}>
        <AppText variant="label" weight="bold">
          {t('web.nativeOnly.title')}
        </AppText>
        <AppText variant="caption" color={c.textDim}>
          {t('web.nativeOnly.body')}
        </AppText>
      </View>
    </View>
  )
  return bare ? note : <GlassCard style={[{ padding: space.lg }, style]}>{note}</GlassCard>
}
