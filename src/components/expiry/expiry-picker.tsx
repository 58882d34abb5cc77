/*
 * Lets a person set an end date in three ways that all edit the same `value`: stepping a count of
 * units, picking a day, or picking a time. The parent owns `value`; each control works out a new
 * date and hands it to `onChange`, and the count, the fields and the sentence at the bottom are
 * derived again from what comes back. Local state covers just what is unfolded and which unit was
 * last used.
 */
import { useState } from 'react'
import { Pressable, StyleSheet, View } from 'react-native'
import { clockDigits, inDigits } from '@/i18n/digits'
import { useRowDir } from '@/i18n/direction'
import { formatJalaliDate, formatJalaliDateTime } from '@/i18n/jalali'
import type { AppLang } from '@/i18n/language'
import { useT } from '@/i18n/lookup'
import { needsYear } from '@/i18n/time-texts'
import { stepFromCurrent } from '@/model/people-rules/access-expiry'
import { systemPages } from '@/platform'
import { AppText } from '@/ui/app-text'
import { Icon } from '@/ui/icon'
import { MirroredRow } from '@/ui/mirrored-row'
import { useMinuteTick } from '@/ui/now-tick'
import { Segmented } from '@/ui/segmented'
import { space, useTheme } from '@/ui/theme'
import { AppCalendar } from './app-calendar'
import { PickerButton, StepButton } from './buttons'
import {
  atMinute,
  EXPIRY_UNITS,
  type ExpiryStep,
  type ExpiryUnit,
  fromValue,
  inFuture,
  MAX_COUNT,
  onDay,
} from './expiry-steps'

interface ExpiryPickerProps {
  value: Date
  onChange(end: Date): void
  lang: AppLang
  /** For an end that already holds and stays until the person changes it. */
  keepsCurrent?: boolean
}

/** Picks when somebody's access ends: so many days, weeks, months or years from now, or to the minute. */
export function ExpiryPicker(picker: ExpiryPickerProps) {
  const { value, lang, keepsCurrent } = picker
  const { c } = useTheme()
  const { t } = useT()
  const flexDirection = useRowDir()
  const [exact, setExact] = useState(false)
  // When the year isn't needed, `undefined` makes `toLocaleString` leave it out.
  const year = needsYear(value)
  const end =
    lang === 'fa'
      ? formatJalaliDateTime(value, year)
      : value.toLocaleString('en-US', { ...DATE_AND_TIME, year: year ? 'numeric' : undefined })
  return (
    <View style={styles.picker}>
      <Stepper {...picker} />
      <Pressable
        role="button"
        aria-expanded={exact}
        hitSlop={12}
        onPress={() => setExact(!exact)}
        style={[styles.link, { flexDirection }]}
      >
        <Icon name="calendar-outline" size={18} color={c.accent} />
        <AppText variant="label" weight="semi" color={c.accent} style={styles.linkText}>
          {t('expiry.custom')}
        </AppText>
        <Icon name={exact ? 'chevron-up' : 'chevron-down'} size={16} color={c.accent} />
      </Pressable>
      {exact && <DateAndTime {...picker} />}
      <AppText variant="label" color={c.textDim} aria-live="polite">
        {t(keepsCurrent ? 'expiry.currentUntil' : 'invite.guestUntil')}
        {': '}
        <AppText variant="label" weight="bold">
          {end}
        </AppText>
      </AppText>
    </View>
  )
}

function Stepper({ value, onChange, lang, keepsCurrent = false }: ExpiryPickerProps) {
  const { t } = useT()
  // Renders count from this ticking time, so the shown count follows the clock even while `value`
  // stands still. A press reads `Date.now()` afresh instead.
  const now = useMinuteTick()
  // The unit of the last step. Many dates can be said in several units, and without this a person
  // stepping from 13 to 14 days would suddenly see 2 weeks.
  const [preferred, setPreferred] = useState<ExpiryUnit>()
  // The count is read back from `value` and never stored, so a day picked in the calendar changes
  // it too.
  const shown = fromValue(value, preferred, now)

  // Counts outside 1 to `MAX_COUNT` change nothing. The new end is measured from now, not from the
  // old `value`, so it takes the present time of day and replaces a time picked before.
  const stepTo = ({ count, unit }: ExpiryStep) => {
    if (count < 1 || count > MAX_COUNT) return
    setPreferred(unit)
    onChange(inFuture({ count, unit }, Date.now()))
  }
  // Builds the props of the minus or plus button. From 3 weeks, minus leads to 2 weeks; from 1 it
  // would lead to 0, so it is disabled. With `keepsCurrent` the step is in days and its count
  // comes from `stepFromCurrent`; no count at all also disables the button.
  const button = (direction: 1 | -1) => {
    const unit = keepsCurrent ? 'day' : shown.unit
    const count = keepsCurrent ? stepFromCurrent(value, direction, now) : shown.count + direction
    return {
      label: `${direction === 1 ? '+' : '−'}${inDigits(1, lang)} ${t(`expiry.unit.${unit}`)}`,
      disabled: !count || count < 1,
      // The fallback of 0 satisfies the type and is turned away by the lower bound in `stepTo`.
      onPress: () => stepTo({ count: count ?? 0, unit }),
    }
  }
  // An end that is being kept has no count or unit of its own here: a dash stands in for the
  // number, no unit is selected, and choosing one starts at 1. Otherwise a change of unit keeps
  // the number, so 3 weeks become 3 months.
  return (
    <MirroredRow style={styles.stepper}>
      <MirroredRow style={styles.count}>
        <StepButton icon="remove" {...button(-1)} />
        <AppText variant="heading" weight="bold" role="none" center style={styles.number}>
          {keepsCurrent ? '—' : inDigits(shown.count, lang)}
        </AppText>
        <StepButton icon="add" {...button(1)} />
      </MirroredRow>
      <View style={styles.units}>
        <Segmented
          options={EXPIRY_UNITS.map(unit => ({ value: unit, label: t(`expiry.unit.${unit}`) }))}
          value={keepsCurrent ? undefined : shown.unit}
          onChange={unit => unit && stepTo({ count: keepsCurrent ? 1 : shown.count, unit })}
        />
      </View>
    </MirroredRow>
  )
}

function DateAndTime({ value, onChange, lang }: ExpiryPickerProps) {
  const { t } = useT()
  const [calendar, setCalendar] = useState(false)
  // Local hours and minutes, shared by the label and the time picker so that both start from the
  // same time.
  const [hours, minutes] = [value.getHours(), value.getMinutes()]

  // Time travels as minutes since midnight: 15:40 goes in as 15 × 60 + 40 = 940, and `atMinute`
  // splits the answer again.
  async function askForTime() {
    const labels = { done: t('common.done'), cancel: t('common.cancel') }
    // A clock that can't open leaves the time as it is.
    const picked = await systemPages.pickTime(hours * 60 + minutes, labels).catch(() => null)
    // Compared with `null` and not by truthiness, because midnight is 0 and a valid choice.
    if (picked !== null) onChange(atMinute(value, picked))
  }
  return (
    <MirroredRow style={styles.fields}>
      <PickerButton
        icon="calendar-outline"
        label={
          lang === 'fa' ? formatJalaliDate(value, true, true) : value.toLocaleDateString('en-US', FULL_DATE)
        }
        spokenTitle={t('expiry.pickDate')}
        onPress={() => setCalendar(true)}
        grow
      />
      <PickerButton
        icon="time-outline"
        label={clockDigits(hours, minutes, lang)}
        spokenTitle={t('expiry.pickTime')}
        onPress={askForTime}
      />
      {calendar && (
        <AppCalendar
          value={value}
          lang={lang}
          onClose={() => setCalendar(false)}
          onPick={day => {
            setCalendar(false)
            // Just the date is taken from `day`; an end at 23:59 stays at 23:59 on the new day.
            onChange(onDay(value, day))
          }}
        />
      )}
    </MirroredRow>
  )
}

const DATE = { weekday: 'short', month: 'short', day: 'numeric' } as const
const FULL_DATE = { ...DATE, year: 'numeric' } as const
/**
 * Has no year, because `ExpiryPicker` adds one when `needsYear` asks for it.
 */
const DATE_AND_TIME = { ...DATE, hour: 'numeric', minute: '2-digit' } as const

const styles = StyleSheet.create({
  picker: { gap: space.md },
  stepper: { flexWrap: 'wrap', alignItems: 'center', gap: space.md },
  count: { flexGrow: 1, alignItems: 'center', justifyContent: 'space-between', gap: space.sm },
  number: { minWidth: 36 },
  units: { flexGrow: 1, flexBasis: 240 },
  link: { alignItems: 'center', gap: space.sm },
  linkText: { flexShrink: 1 },
  fields: { flexWrap: 'wrap', gap: space.sm },
})
