import { useRouter } from 'expo-router'
import { ActivityIndicator, StyleSheet, View } from 'react-native'
import { useRowDir, useT } from '@/i18n/i18n'
import { PressableScale } from '@/ui/glass'
import { Icon } from '@/ui/icon'
import { space, useTheme } from '@/ui/theme'
import { AppText } from '@/ui/ui'

interface LinkProps {
  title: string
  onPress(): void
  color?: string
  disabled?: boolean
  busy?: boolean
  /** At the end of the line instead of its middle. */
  atEnd?: boolean
}

/** A choice beside the page's main button. */
export function Link({ title, onPress, color, disabled = false, busy = false, atEnd = false }: LinkProps) {
  const { c } = useTheme()
  const row = useRowDir()
  const end = row === 'row' ? 'flex-end' : 'flex-start'
  return (
    <PressableScale
      role="button"
      aria-label={title}
      aria-busy={busy}
      disabled={disabled || busy}
      hitSlop={8}
      onPress={onPress}
      style={[styles.link, { flexDirection: row, alignSelf: atEnd ? end : 'center' }]}
    >
      {busy && <ActivityIndicator size="small" color={color ?? c.accent} />}
      <AppText variant="label" weight="semi" color={color ?? c.accent}>
        {title}
      </AppText>
    </PressableScale>
  )
}

/** A link within a sentence. */
export function InlineLink({ title, onPress }: { title: string; onPress(): void }) {
  const { c } = useTheme()
  return (
    <AppText variant="caption" weight="semi" color={c.accent} role="link" onPress={onPress}>
      {title}
    </AppText>
  )
}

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

export function OrDivider() {
  const { c } = useTheme()
  const { t } = useT()
  const line = <View style={[styles.line, { backgroundColor: c.border }]} />
  return (
    <View style={styles.divider}>
      {line}
      <AppText variant="caption" color={c.textDim}>
        {t('common.or')}
      </AppText>
      {line}
    </View>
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
  // With the touch area around it high enough for a finger.
  link: { alignItems: 'center', gap: space.sm, minHeight: 32 },
  sentence: { flexShrink: 1 },
  divider: { flexDirection: 'row', alignItems: 'center', gap: space.md },
  line: { flex: 1, height: 1 },
  note: { alignItems: 'center', justifyContent: 'center', gap: space.xs },
  shrink: { flexShrink: 1 },
})
