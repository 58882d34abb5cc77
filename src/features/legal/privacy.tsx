import { View, type ViewStyle } from 'react-native'
import { useRowDir } from '@/i18n/direction'
import { useT } from '@/i18n/lookup'
import { config } from '@/platform'
import { AppText } from '@/ui/app-text'
import { Icon, type IconName } from '@/ui/icon'
import { radius, space, type Theme, useTheme } from '@/ui/theme'
import { LegalPage } from './legal-page'

const SECTIONS = [
  { key: 'collect', icon: 'document-text-outline' },
  { key: 'activity', icon: 'time-outline' },
  { key: 'invite', icon: 'people-outline' },
  { key: 'sms', icon: 'chatbox-outline' },
  { key: 'location', icon: 'location-outline' },
  { key: 'bluetooth', icon: 'bluetooth-outline' },
  { key: 'biometric', icon: 'finger-print-outline' },
  { key: 'security', icon: 'shield-checkmark-outline' },
  { key: 'errors', icon: 'bug-outline' },
  { key: 'sharing', icon: 'share-social-outline' },
  { key: 'permissions', icon: 'key-outline' },
  { key: 'contact', icon: 'mail-outline' },
] as const

export function Privacy() {
  const theme = useTheme()
  const { t } = useT()
  return (
    <LegalPage title={t('privacy.title')}>
      <AppText variant="caption" color={theme.c.textDim}>
        {t('privacy.intro')}
      </AppText>
      <View style={[groupCard(theme), { marginTop: space.lg }]}>
        {SECTIONS.map(({ key, icon }, at) => (
          <Section
            key={key}
            icon={icon}
            title={t(`privacy.${key}.h`)}
            body={t(`privacy.${key}.b`, { url: config.websiteUrl })}
            last={at === SECTIONS.length - 1}
          />
        ))}
      </View>
    </LegalPage>
  )
}

const groupCard = ({ g }: Theme): ViewStyle => ({
  backgroundColor: g.card,
  borderWidth: 1,
  borderColor: g.border,
  borderTopColor: g.spec,
  borderRadius: radius.card,
  paddingHorizontal: space.lg,
})

interface SectionProps {
  icon: IconName
  title: string
  body: string
  last: boolean
}

function Section({ icon, title, body, last }: SectionProps) {
  const { c, g } = useTheme()
  return (
    <View
      style={{
        flexDirection: useRowDir(),
        gap: space.md,
        paddingVertical: space.lg,
        borderBottomWidth: last ? 0 : 1,
        borderBottomColor: g.border,
      }}
    >
      <View
        style={{
          width: 34,
          height: 34,
          borderRadius: 10,
          backgroundColor: g.btn,
          alignItems: 'center',
          justifyContent: 'center',
        }}
      >
        <Icon name={icon} size={17} color={c.accent} />
      </View>
      <View style={{ flex: 1, gap: space.xs }}>
        <AppText variant="label" weight="bold" role="heading">
          {title}
        </AppText>
        <AppText variant="caption" color={c.textDim}>
          {body}
        </AppText>
      </View>
    </View>
  )
}
