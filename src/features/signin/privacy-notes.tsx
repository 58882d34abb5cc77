import { useRouter } from 'expo-router'
import { StyleSheet, View } from 'react-native'
import { InlineLink } from '@/components/form/text-link'
import { useRowDir } from '@/i18n/direction'
import { useT } from '@/i18n/lookup'
import { AppText } from '@/ui/app-text'
import { Icon } from '@/ui/icon'
import { space, useTheme } from '@/ui/theme'

/** "… accept the privacy policy and the terms of service", with links to both. */
export function ConsentSentence({ page }: { page: 'otp' | 'privacy' }) {
  const { c } = useTheme()
  const { t } = useT()
  const router = useRouter()
  return (
    <AppText variant="caption" color={c.textDim} center={page === 'otp'} style={styles.sentence}>
      {t(`${page}.consent.pre`)}
      <InlineLink title={t('privacy.consent.link')} onPress={() => router.navigate('/privacy')} />
      {t('terms.consent.mid')}
      <InlineLink title={t('terms.consent.link')} onPress={() => router.navigate('/terms')} />
      {t(`${page}.consent.post`)}
    </AppText>
  )
}

export function PrivacyNote({ text }: { text: string }) {
  const { c } = useTheme()
  return (
    <View style={[styles.note, { flexDirection: useRowDir() }]}>
      <Icon name="lock-closed-outline" size={13} color={c.textDim} />
      <AppText variant="caption" color={c.textDim} style={styles.shrink}>
        {text}
      </AppText>
    </View>
  )
}

const styles = StyleSheet.create({
  sentence: { flexShrink: 1 },
  note: { alignItems: 'center', justifyContent: 'center', gap: space.xs },
  shrink: { flexShrink: 1 },
})
