import type { ReactNode } from 'react'
import { Pressable, StyleSheet, View } from 'react-native'
import { inDigits } from '@/i18n/digits'
import { useRowDir } from '@/i18n/direction'
import { useT } from '@/i18n/lookup'
import { AppText } from '@/ui/app-text'
import { Chip } from '@/ui/chip'
import { GlassCard } from '@/ui/glass-card'
import { Icon, type IconName } from '@/ui/icon'
import { MirroredRow } from '@/ui/mirrored-row'
import { pressedBySpace } from '@/ui/space-key'
import { glassWell, space, useTheme } from '@/ui/theme'
import { type DoorPreset, MAX_REMOTE_DOORS } from './claim-endpoints'

const COUNTS = Array.from({ length: MAX_REMOTE_DOORS }, (_, i) => i + 1)

interface DoorsStepFieldsProps {
  preset: DoorPreset
  onChange(preset: DoorPreset): void
}

/** The doors that a hub can open, to be ticked. */
export function DoorsStepFields({ preset, onChange }: DoorsStepFieldsProps) {
  const { c } = useTheme()
  const { t, lang } = useT()
  const { hasEntrance, hasRemote, remoteDoors } = preset
  return (
    <>
      <DoorTickCard
        icon="business-outline"
        title={t('preset.entrance')}
        hint={t('preset.entranceHint')}
        on={hasEntrance}
        onToggle={() => onChange({ ...preset, hasEntrance: !hasEntrance })}
      />
      <DoorTickCard
        icon="radio-outline"
        title={t('preset.remote')}
        hint={t('preset.remoteHint')}
        on={hasRemote}
        onToggle={() => onChange({ ...preset, hasRemote: !hasRemote })}
      >
        <AppText variant="label" weight="semi">
          {t('preset.remoteCount')}
        </AppText>
        <MirroredRow
          role="group"
          aria-label={t('preset.remoteCount')}
          importantForAccessibility="no"
          style={styles.counts}
        >
          {COUNTS.map(count => (
            <Chip
              key={count}
              label={inDigits(count, lang)}
              active={count === remoteDoors}
              onPress={() => onChange({ ...preset, remoteDoors: count })}
              style={styles.count}
            />
          ))}
        </MirroredRow>
        <AppText variant="caption" color={c.textDim}>
          {t('preset.remoteCountHint')}
        </AppText>
      </DoorTickCard>
    </>
  )
}

interface DoorTickCardProps {
  icon: IconName
  title: string
  hint: string
  on: boolean
  onToggle(): void
  /** Shows while the card is ticked. */
  children?: ReactNode
}

function DoorTickCard({ icon, title, hint, on, onToggle, children }: DoorTickCardProps) {
  const theme = useTheme()
  const { c } = theme
  const tick = on ? { backgroundColor: c.accent, borderColor: c.accent } : { borderColor: c.borderStrong }
  return (
    <GlassCard style={[styles.card, on && { borderWidth: 1.5, borderColor: c.accent }]}>
      <Pressable
        {...pressedBySpace(onToggle)}
        role="checkbox"
        aria-checked={on}
        aria-label={title}
        onPress={onToggle}
        style={[styles.row, { flexDirection: useRowDir() }]}
      >
        <View style={[glassWell(theme), styles.well]}>
          <Icon name={icon} size={22} color={c.accent} />
        </View>
        <View style={styles.texts}>
          <AppText weight="bold">{title}</AppText>
          <AppText variant="caption" color={c.textDim}>
            {hint}
          </AppText>
        </View>
        <View style={[styles.tick, tick]}>
          {on && <Icon name="checkmark" size={16} color={c.onAccent} />}
        </View>
      </Pressable>
      {on && children && <View style={[styles.more, { borderTopColor: c.border }]}>{children}</View>}
    </GlassCard>
  )
}

const styles = StyleSheet.create({
  card: { overflow: 'hidden' },
  row: { alignItems: 'center', gap: space.md, padding: space.lg },
  well: { width: 44, height: 44, alignItems: 'center', justifyContent: 'center' },
  texts: { flex: 1, gap: 2 },
  tick: {
    width: 26,
    height: 26,
    borderRadius: 13,
    borderWidth: 2,
    alignItems: 'center',
    justifyContent: 'center',
  },
  more: { gap: space.md, padding: space.lg, borderTopWidth: 1 },
  counts: { flexWrap: 'wrap', gap: space.sm },
  count: { minWidth: 52 },
})
