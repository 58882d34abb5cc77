import { Pressable, StyleSheet, View } from 'react-native'
import { useT } from '@/i18n/lookup'
import { AppText } from '@/ui/app-text'
import { Icon } from '@/ui/icon'
import { MirroredRow } from '@/ui/mirrored-row'
import { space, useTheme } from '@/ui/theme'

interface ReadinessRowProps {
  /** None while nobody knows. */
  ok: boolean | undefined
  title: string
  hint: string
  /** Offered until all is well. */
  onFix?(): void
}

/** One thing that the phone must allow, whether it does, and the way to change that. */
export function ReadinessRow({ ok, title, hint, onFix }: ReadinessRowProps) {
  const { c } = useTheme()
  const { t } = useT()
  const icon =
    ok === undefined
      ? ({ name: 'information-circle', color: c.textDim, 'aria-label': t('health.unsure') } as const)
      : ok
        ? ({ name: 'checkmark-circle', color: c.ok, 'aria-label': t('health.ok') } as const)
        : ({ name: 'alert-circle', color: c.warm, 'aria-label': t('health.notOk') } as const)
  return (
    <MirroredRow style={styles.row}>
      {/* Nothing beside it writes whether all is well. A phone's screen reader says it between title and hint. */}
      <Icon {...icon} size={22} role="img" aria-hidden={false} importantForAccessibility="no" />
      <View accessible aria-label={[title, icon['aria-label'], hint].join(' · ')} style={styles.texts}>
        <AppText variant="label" weight="bold">
          {title}
        </AppText>
        <AppText variant="caption" color={c.textDim}>
          {hint}
        </AppText>
      </View>
      {ok !== true && onFix && (
        <Pressable role="button" aria-label={`${t('health.fix')}: ${title}`} hitSlop={14} onPress={onFix}>
          <AppText variant="label" weight="bold" color={c.accent}>
            {t('health.fix')}
          </AppText>
        </Pressable>
      )}
    </MirroredRow>
  )
}

const styles = StyleSheet.create({
  // In large letters the way out stands below: beside the texts it would leave them no room for whole words.
  row: {
    flexWrap: 'wrap',
    alignItems: 'center',
    justifyContent: 'flex-end',
    gap: space.md,
    paddingVertical: space.md,
  },
  texts: { flexGrow: 1, flexShrink: 1, flexBasis: 170, minWidth: 0, gap: 2 },
})
