import { StyleSheet } from 'react-native'
import { Section } from '@/components/rows/section'
import { useT } from '@/i18n/lookup'
import { CATEGORY_COLORS, PERSON_CATEGORIES, type PersonMeta } from '@/model/people-rules/people-meta'
import { usePeopleMeta } from '@/store/people-notes/people-meta'
import { AppText } from '@/ui/app-text'
import { AuthField } from '@/ui/auth-field'
import { Chip } from '@/ui/chip'
import { GlassCard } from '@/ui/glass-card'
import { MirroredRow } from '@/ui/mirrored-row'
import { space, useTheme } from '@/ui/theme'

/** The user's own notes on a person. */
export function PersonLabels({ personId }: { personId: string }) {
  const { t } = useT()
  const { dark, c } = useTheme()
  const { alias = '', unit = '', category } = usePeopleMeta(state => state.meta[personId]) ?? {}
  const setMeta = usePeopleMeta(state => state.setMeta)
  const note = (change: PersonMeta) => setMeta(personId, change)
  return (
    <Section title={t('person.label')}>
      <GlassCard style={styles.card}>
        <AuthField
          value={alias}
          onChangeText={text => note({ alias: text })}
          placeholder={t('person.alias.placeholder')}
          aria-label={t('person.alias.placeholder')}
          autoCapitalize="words"
          maxLength={80}
        />
        <AuthField
          value={unit}
          onChangeText={text => note({ unit: text })}
          placeholder={t('person.unit.placeholder')}
          aria-label={t('person.unit.placeholder')}
          maxLength={80}
        />
        <MirroredRow style={styles.chips}>
          {PERSON_CATEGORIES.map(cat => (
            <Chip
              key={cat}
              label={t(`cat.${cat}`)}
              tint={CATEGORY_COLORS[cat]}
              active={cat === category}
              // At rest it has no edge on white glass.
              style={cat !== category && !dark && { backgroundColor: c.surface3 }}
              onPress={() => note({ category: cat === category ? undefined : cat })}
            />
          ))}
        </MirroredRow>
        <AppText variant="caption" color={c.textDim}>
          {t('person.labelHint')}
        </AppText>
      </GlassCard>
    </Section>
  )
}

const styles = StyleSheet.create({
  card: { padding: space.lg, gap: space.md },
  chips: { flexWrap: 'wrap', gap: space.sm },
})
