import { useState } from 'react'
import { Pressable, StyleSheet, View } from 'react-native'
import type { AppLang } from '@/i18n/language'
import { useT } from '@/i18n/lookup'
import { AppText } from '@/ui/app-text'
import { chosen } from '@/ui/chosen'
import { MirroredRow } from '@/ui/mirrored-row'
import { useMinuteTick } from '@/ui/now-tick'
import { AppModal } from '@/ui/overlays/app-modal'
import { radius, useTheme } from '@/ui/theme'
import { CalendarHeader } from './calendar-header'
import { CALENDARS, type CalendarMonth, monthBeside, weeksOf } from './calendars'
import { isDayBefore, isSameDay } from './expiry-steps'
import { type JumpTab, MonthJump } from './month-jump'

interface AppCalendarProps {
  value: Date
  /** Persian has the Jalali calendar. */
  lang: AppLang
  onClose(): void
  onPick(day: Date): void
}

/** Picks a day, from today on. */
export function AppCalendar({ value, lang, onClose, onPick }: AppCalendarProps) {
  const { t } = useT()
  const calendar = CALENDARS[lang]
  const today = new Date(useMinuteTick())
  const [shown, setShown] = useState(() => calendar.monthOf(value))
  const [jumping, setJumping] = useState(false)
  const [jumpTab, setJumpTab] = useState<JumpTab>('year')
  return (
    <AppModal visible onRequestClose={onClose} onBackdropPress={onClose} aria-label={t('expiry.pickDate')}>
      {jumping ? (
        <MonthJump
          shown={shown}
          current={calendar.monthOf(today)}
          lang={lang}
          tab={jumpTab}
          onTab={setJumpTab}
          onPick={month => {
            setShown(month)
            setJumping(false)
          }}
        />
      ) : (
        <>
          <CalendarHeader
            title={calendar.titleOf(shown)}
            open={false}
            onTitle={() => setJumping(true)}
            back={{
              label: calendar.titleOf(monthBeside(shown, -1)),
              onPress: () => setShown(monthBeside(shown, -1)),
            }}
            forward={{
              label: calendar.titleOf(monthBeside(shown, 1)),
              onPress: () => setShown(monthBeside(shown, 1)),
            }}
          />
          <MonthDays month={shown} value={value} today={today} lang={lang} onPick={onPick} />
        </>
      )}
    </AppModal>
  )
}

interface MonthDaysProps extends Pick<AppCalendarProps, 'value' | 'lang' | 'onPick'> {
  month: CalendarMonth
  today: Date
}

function MonthDays({ month, value, today, lang, onPick }: MonthDaysProps) {
  const { c } = useTheme()
  const calendar = CALENDARS[lang]
  return (
    <View style={styles.month}>
      <MirroredRow>
        {calendar.weekdays.map(name => (
          <AppText
            key={name}
            variant="caption"
            color={c.textDim}
            center
            numberOfLines={1}
            maxFontSizeMultiplier={1.3}
            style={styles.weekday}
          >
            {name}
          </AppText>
        ))}
      </MirroredRow>
      {weeksOf(calendar, month).map((week, row) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: A month's weeks never change places.
        <MirroredRow key={row}>
          {week.map((day, column) => (
            // biome-ignore lint/suspicious/noArrayIndexKey: Nor do its days.
            <View key={column} style={styles.place}>
              {day && (
                <DayCell
                  label={calendar.dayLabel(day)}
                  active={isSameDay(day, value)}
                  disabled={isDayBefore(day, today)}
                  onPress={() => onPick(day)}
                />
              )}
            </View>
          ))}
        </MirroredRow>
      ))}
    </View>
  )
}

interface DayCellProps {
  label: string
  active: boolean
  disabled: boolean
  onPress(): void
}

function DayCell({ label, active, disabled, onPress }: DayCellProps) {
  const { c } = useTheme()
  return (
    <Pressable
      role="button"
      {...chosen(active)}
      aria-disabled={disabled}
      disabled={disabled}
      hitSlop={2}
      onPress={onPress}
      style={({ pressed }) => [
        styles.day,
        pressed && { backgroundColor: c.accentSoft },
        active && { backgroundColor: c.accent },
        disabled && { opacity: 0.4 },
      ]}
    >
      <AppText
        variant="label"
        weight={active ? 'bold' : 'semi'}
        color={active ? c.onAccent : c.text}
        center
        numberOfLines={1}
      >
        {label}
      </AppText>
    </Pressable>
  )
}

const CELL = 40

const styles = StyleSheet.create({
  // Room for six weeks, so that the arrows stay under the finger from month to month.
  month: { minHeight: 7 * CELL },
  weekday: { flex: 1, lineHeight: CELL },
  place: { flex: 1, alignItems: 'center' },
  day: { width: CELL, height: CELL, justifyContent: 'center', borderRadius: radius.full },
})
