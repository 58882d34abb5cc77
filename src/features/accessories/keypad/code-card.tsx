import { StyleSheet, View } from 'react-native'
import type { KeypadCode } from '@/core/api/keypads'
import { useRowDir } from '@/i18n/direction'
import { useT } from '@/i18n/lookup'
import { fmtDateL } from '@/i18n/time-texts'
import { parseTime } from '@/lib/time'
import { AppText } from '@/ui/app-text'
import { Icon } from '@/ui/icon'
import { Card } from '@/ui/list'
import { MirroredRow } from '@/ui/mirrored-row'
import { useMinuteTick } from '@/ui/now-tick'
import { PressableScale } from '@/ui/pressable-scale'
import { space, useTheme } from '@/ui/theme'

interface CodeCardProps {
  code: KeypadCode
  /** Without actions while the code is being changed. */
  isOpen: boolean
  onChangePin(): void
  onChangePerson(): void
  onRemove(): void
}

export function CodeCard({ code, isOpen, onChangePin, onChangePerson, onRemove }: CodeCardProps) {
  const { c } = useTheme()
  const { t } = useT()
  const flexDirection = useRowDir()
  const name = useCodeName(code)
  return (
    <Card style={styles.card}>
      <View style={[styles.head, { flexDirection }]}>
        <Icon name="keypad-outline" size={22} color={code.is_expired ? c.textFaint : c.accent} />
        <View style={styles.fill}>
          <AppText weight="semi">{name}</AppText>
          <Validity code={code} />
        </View>
      </View>
      {!isOpen && (
        <MirroredRow style={styles.actions}>
          <Action title={t('keypad.code.changePin')} of={name} onPress={onChangePin} />
          <Action title={t('keypad.code.changePerson')} of={name} onPress={onChangePerson} />
          <Action title={t('common.remove')} of={name} color={c.danger} onPress={onRemove} />
        </MirroredRow>
      )}
    </Card>
  )
}

function useCodeName({ user, label }: KeypadCode): string {
  const { t } = useT()
  return user?.name || label || t('keypad.code.unnamed')
}

function Validity({ code }: { code: KeypadCode }) {
  const { c } = useTheme()
  const { t, lang } = useT()
  const now = useMinuteTick()
  const from = parseTime(code.valid_from) ?? 0
  const until = parseTime(code.valid_until)
  if (code.is_expired)
    return (
      <AppText variant="caption" weight="semi" color={c.danger}>
        {t('keypad.code.expired')}
      </AppText>
    )
  const parts = [
    from > now && t('keypad.code.from', { date: fmtDateL(from, lang) }),
    until !== undefined && t('keypad.code.until', { date: fmtDateL(until, lang) }),
  ].filter(Boolean)
  return (
    <AppText variant="caption" color={c.textDim} numberOfLines={2}>
      {parts.join(' · ') || t('keypad.code.permanent')}
    </AppText>
  )
}

interface ActionProps {
  title: string
  /** Whose code it is about, for screen readers. */
  of: string
  color?: string
  onPress(): void
}

function Action({ title, of, color, onPress }: ActionProps) {
  const { c } = useTheme()
  return (
    <PressableScale
      role="button"
      aria-label={`${title}: ${of}`}
      hitSlop={6}
      onPress={onPress}
      style={styles.action}
    >
      <AppText variant="label" weight="semi" color={color ?? c.accent}>
        {title}
      </AppText>
    </PressableScale>
  )
}

const styles = StyleSheet.create({
  card: { gap: space.md },
  head: { alignItems: 'center', gap: space.md },
  fill: { flex: 1 },
  actions: { flexWrap: 'wrap', columnGap: space.xl, rowGap: space.sm },
  action: { minHeight: 32, justifyContent: 'center' },
})
