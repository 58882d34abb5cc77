/*
 * Offers a quick way to a distant month through two tabs, one of years and one of month names. The
 * chosen year lives here while the parent holds the tab, and nothing reaches the calendar until
 * `onPick` is called with a year and a month. Picking a year moves on to the month tab; picking a
 * month, or pressing the title, finishes the jump.
 */
import { type ReactNode, useState } from 'react'
import { ScrollView, StyleSheet, View } from 'react-native'
import { inDigits } from '@/i18n/digits'
import type { AppLang } from '@/i18n/language'
import { useT } from '@/i18n/lookup'
import { AppText } from '@/ui/app-text'
import { chosen } from '@/ui/chosen'
import { MirroredRow } from '@/ui/mirrored-row'
import { PressableScale } from '@/ui/pressable-scale'
import { Segmented } from '@/ui/segmented'
import { radius, space, useTheme } from '@/ui/theme'
import { CalendarHeader } from './calendar-header'
import { CALENDARS, type CalendarMonth, inRows } from './calendars'

/**
 * The year grid also includes the current year, so it has 21 cells: 2026 to 2046 when today is in
 * 2026.
 */
const YEARS_AHEAD = 20

export type JumpTab = 'year' | 'month'

interface MonthJumpProps {
  /** The month that the calendar shows. */
  shown: CalendarMonth
  /** The month of today. */
  current: CalendarMonth
  lang: AppLang
  tab: JumpTab
  onTab(tab: JumpTab): void
  onPick(month: CalendarMonth): void
}

/** Leads to a month far from the one shown: first its year, then its name. */
export function MonthJump({ shown, current, lang, tab, onTab, onPick }: MonthJumpProps) {
  const { t } = useT()
  // Starts at the year shown and then goes its own way; a later change of `shown` doesn't reset it
  // while this stays mounted.
  const [year, setYear] = useState(shown.year)
  // Comparing `to` with `year` tells back from forward. With 2026 as the current year, back to
  // 2025 is disabled, and forward works up to 2046. From 2024, forward to 2025 works although it
  // is past.
  const arrow = (to: number) => ({
    label: inDigits(to, lang),
    // From a year in the past, too, the way ahead is open.
    disabled: to < year ? to < current.year : to > current.year + YEARS_AHEAD,
    onPress: () => setYear(to),
  })
  return (
    <>
      <CalendarHeader
        title={inDigits(year, lang)}
        open
        onTitle={() => onPick({ year, month: shown.month })}
        back={arrow(year - 1)}
        forward={arrow(year + 1)}
      />
      <Segmented
        options={[
          { value: 'year', label: t('calendar.year') },
          { value: 'month', label: t('calendar.month') },
        ]}
        value={tab}
        onChange={onTab}
      />
      <ScrollView style={styles.box} contentContainerStyle={styles.grid}>
        {tab === 'year' ? (
          <JumpGrid>
            {Array.from({ length: YEARS_AHEAD + 1 }, (_, i) => current.year + i).map(choice => (
              <JumpCell
                key={choice}
                label={inDigits(choice, lang)}
                active={choice === year}
                today={choice === current.year}
                onPress={() => {
                  // Chooses the year without calling `onPick`; the month still has to follow.
                  setYear(choice)
                  onTab('month')
                }}
              />
            ))}
          </JumpGrid>
        ) : (
          <JumpGrid>
            {CALENDARS[lang].monthNames.map((name, i) => {
              // Calendar months count from 1, the index from 0.
              const month = i + 1
              // Past months are closed by comparing month numbers, which makes sense just within
              // the current year. If today is in month 4, months 1 to 3 are disabled there, while
              // next year all twelve are open.
              const inCurrentYear = year === current.year
              // Both year and month must match for a cell to be active, so paging to another year
              // highlights none.
              return (
                <JumpCell
                  key={name}
                  label={name}
                  active={year === shown.year && month === shown.month}
                  today={inCurrentYear && month === current.month}
                  disabled={inCurrentYear && month < current.month}
                  onPress={() => onPick({ year, month })}
                />
              )
            })}
          </JumpGrid>
        )}
      </ScrollView>
    </>
  )
}

/**
 * Lays the cells out three to a row. `inRows` fills up a short last row with undefined, and each
 * of those still gets an empty `View` with `flex: 1`, so the real cells keep a third of the width.
 */
const JumpGrid = ({ children }: { children: ReactNode[] }) => {
  return inRows(children, 3).map((row, at) => (
    // biome-ignore lint/suspicious/noArrayIndexKey: The rows never change places.
    <MirroredRow key={at} style={styles.row}>
      {row.map((cell, column) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: Nor do the cells.
        <View key={column} style={styles.place}>
          {cell}
        </View>
      ))}
    </MirroredRow>
  ))
}

interface JumpCellProps {
  label: string
  active: boolean
  today: boolean
  disabled?: boolean
  onPress(): void
}

/**
 * The order of the styles matters: `active` comes after `today` and sets the border width to 0, so
 * a chosen cell is filled and loses the outline that marks today.
 */
function JumpCell({ label, active, today, disabled = false, onPress }: JumpCellProps) {
  const { c } = useTheme()
  return (
    <PressableScale
      role="button"
      {...chosen(active)}
      aria-disabled={disabled}
      disabled={disabled}
      onPress={onPress}
      style={[
        styles.cell,
        today && { borderWidth: 1, borderColor: c.accentBorder },
        active && { backgroundColor: c.accent, borderWidth: 0 },
        disabled && { opacity: 0.4 },
      ]}
    >
      <AppText
        variant="label"
        weight={active ? 'bold' : 'semi'}
        color={active ? c.onAccent : c.text}
        center
        numberOfLines={1}
        maxFontSizeMultiplier={1.3}
      >
        {label}
      </AppText>
    </PressableScale>
  )
}

/**
 * The fixed height of `box` keeps the page from jumping between tabs. Seven rows of years need at
 * least 7 × 44 = 308 and scroll inside the 220.
 */
const styles = StyleSheet.create({
  box: { height: 220, marginTop: space.md },
  grid: { gap: space.sm },
  row: { gap: space.sm },
  place: { flex: 1 },
  cell: { minHeight: 44, justifyContent: 'center', borderRadius: radius.chip, paddingHorizontal: space.xs },
})
