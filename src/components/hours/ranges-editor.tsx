import type { ReactNode } from 'react'
import { Pressable, StyleSheet, View, type ViewStyle } from 'react-native'
import { ErrorText } from '@/components/form/error-text'
import { useT } from '@/i18n/lookup'
import {
  ACCESS_TIME_PRESETS,
  addRange,
  DAY_PRESETS,
  MAX_RANGES,
  newRange,
  removeRange,
  type TimeSpan,
  toggleDay,
  updateRange,
  WEEK,
} from '@/model/access-hours/ranges'
import {
  dayName,
  dayShort,
  daysLabel,
  formatRanges,
  issueMessage,
  presetLabel,
} from '@/model/access-hours/texts'
import type { HoursRange } from '@/model/access-hours/types'
import { validateRanges } from '@/model/access-hours/validation'
import { AppText } from '@/ui/app-text'
import { Button } from '@/ui/button'
import { Chip } from '@/ui/chip'
import { GlassCard } from '@/ui/glass-card'
import { Icon } from '@/ui/icon'
import { MirroredRow } from '@/ui/mirrored-row'
import { radius, space, useTheme } from '@/ui/theme'
import { TehranNote } from './tehran-note'
import { TimeStepper } from './time-stepper'

interface RangesEditorProps {
  ranges: HoursRange[]
  onChange(ranges: HoursRange[]): void
  /** The times offered with one press. */
  presets?: readonly TimeSpan[]
  /** The range that "add" appends. */
  makeRange?(): HoursRange
}

/** Edits the weekly ranges of one door. Says what is wrong with them, and leaves it to the caller not to save that. */
export function RangesEditor({
  ranges,
  onChange,
  presets = ACCESS_TIME_PRESETS,
  makeRange = newRange,
}: RangesEditorProps) {
  const { c } = useTheme()
  const { t, lang } = useT()
  const issue = validateRanges(ranges)
  return (
    <View style={styles.list}>
      {ranges.map((range, index) => (
        <RangeCard
          // biome-ignore lint/suspicious/noArrayIndexKey: A range has nothing but its place, and its card no state.
          key={index}
          range={range}
          presets={presets}
          onChange={change => onChange(updateRange(ranges, index, change))}
          onRemove={() => onChange(removeRange(ranges, index))}
          problem={issue?.index === index ? issueMessage(issue, lang) : undefined}
        />
      ))}
      {ranges.length > 0 && <TehranNote />}
      {ranges.length < MAX_RANGES && (
        <Button
          title={t('hours.addRange')}
          variant="secondary"
          icon={<Icon name="add" size={18} color={c.accent} />}
          onPress={() => onChange(addRange(ranges, makeRange))}
        />
      )}
    </View>
  )
}

interface RangeCardProps {
  range: HoursRange
  presets: readonly TimeSpan[]
  onChange(change: Partial<HoursRange>): void
  onRemove(): void
  problem?: string
}

function RangeCard({ range, presets, onChange, onRemove, problem }: RangeCardProps) {
  const { dark, c } = useTheme()
  const { t, lang } = useT()
  const { days, start, end } = range
  return (
    // Chips and steps at rest have no edge on white glass.
    <GlassCard radius={radius.cardInner} style={[styles.card, !dark && { backgroundColor: c.surface3 }]}>
      <MirroredRow style={styles.head}>
        <AppText variant="caption" color={c.textDim}>
          {t('hours.days')}
        </AppText>
        <Pressable
          role="button"
          aria-label={`${t('hours.removeRange')}: ${formatRanges([range], lang)}`}
          hitSlop={13}
          onPress={onRemove}
        >
          <Icon name="trash-outline" size={18} color={c.textDim} />
        </Pressable>
      </MirroredRow>
      <Chips label={t('hours.presets.days')}>
        {DAY_PRESETS.map(mask => (
          <Chip
            key={mask}
            size="sm"
            label={daysLabel(mask, lang)}
            active={days === mask}
            onPress={() => onChange({ days: mask })}
          />
        ))}
      </Chips>
      <Chips label={t('hours.days')} style={styles.week}>
        {WEEK.map(day => (
          <Chip
            key={day}
            size="sm"
            label={dayShort(lang, day)}
            accessibilityLabel={dayName(lang, day)}
            active={(days & (1 << day)) !== 0}
            onPress={() => onChange({ days: toggleDay(days, day) })}
            style={styles.day}
          />
        ))}
      </Chips>
      <Chips label={t('hours.presets.time')}>
        {presets.map(preset => (
          <Chip
            key={`${preset.start}-${preset.end}`}
            size="sm"
            label={presetLabel(preset, lang)}
            active={start === preset.start && end === preset.end}
            onPress={() => onChange({ start: preset.start, end: preset.end })}
          />
        ))}
      </Chips>
      <TimeStepper
        label={t('hours.from')}
        minutes={start}
        onChange={minutes => onChange({ start: minutes })}
      />
      <TimeStepper label={t('hours.until')} minutes={end} onChange={minutes => onChange({ end: minutes })} />
      {problem !== undefined && <ErrorText text={problem} />}
    </GlassCard>
  )
}

interface ChipsProps {
  label: string
  style?: ViewStyle
  children: ReactNode
}

const Chips = ({ label, style, children }: ChipsProps) => (
  <MirroredRow role="group" aria-label={label} style={[styles.chips, style]}>
    {children}
  </MirroredRow>
)

const styles = StyleSheet.create({
  list: { gap: space.md },
  card: { padding: space.md, gap: space.md },
  head: { alignItems: 'center', justifyContent: 'space-between' },
  chips: { flexWrap: 'wrap', gap: space.sm },
  // All seven in one line, also where the text is large.
  week: { flexWrap: 'nowrap', gap: 2 },
  day: { flex: 1, paddingHorizontal: 0 },
})
