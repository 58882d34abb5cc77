import { useEffect, useEffectEvent, useRef, useState } from 'react'
import { Pressable, StyleSheet, View } from 'react-native'
import { useT } from '@/i18n/lookup'
import { stepHour, stepMinute } from '@/model/access-hours/ranges'
import { clockField } from '@/model/access-hours/texts'
import { AppText } from '@/ui/app-text'
import { Icon, type IconName } from '@/ui/icon'
import { MirroredRow } from '@/ui/mirrored-row'
import { glassSurface, radius, space, useTheme } from '@/ui/theme'

interface TimeStepperProps {
  label: string
  /** Minute of the day. */
  minutes: number
  onChange(minutes: number): void
}

/** A time of the day, in steps of an hour and of five minutes. */
export function TimeStepper({ label, minutes, onChange }: TimeStepperProps) {
  const { t, lang } = useT()
  const clock = clockField(minutes, lang)
  const [hours, rest] = clock.split(':')
  return (
    <MirroredRow style={styles.row}>
      <AppText variant="label" weight="semi">
        {label}
      </AppText>
      <View accessible role="group" aria-label={`${label} ${clock}`} aria-live="polite" style={styles.clock}>
        <StepBtn
          icon="remove"
          label={t('hours.a11y.hourDown')}
          onPress={() => onChange(stepHour(minutes, -1))}
        />
        <Digits>{hours}</Digits>
        <StepBtn icon="add" label={t('hours.a11y.hourUp')} onPress={() => onChange(stepHour(minutes, 1))} />
        <AppText weight="bold">:</AppText>
        <StepBtn
          icon="remove"
          label={t('hours.a11y.minuteDown')}
          onPress={() => onChange(stepMinute(minutes, -1))}
        />
        <Digits>{rest}</Digits>
        <StepBtn
          icon="add"
          label={t('hours.a11y.minuteUp')}
          onPress={() => onChange(stepMinute(minutes, 1))}
        />
      </View>
    </MirroredRow>
  )
}

const Digits = ({ children }: { children?: string }) => (
  <AppText weight="bold" center style={styles.digits}>
    {children}
  </AppText>
)

const REPEAT_AFTER_MS = 400
const REPEAT_MS = 110

interface StepBtnProps {
  icon: IconName
  label: string
  onPress(): void
}

/** Steps once for a tap, and on and on while it is held. */
function StepBtn({ icon, label, onPress }: StepBtnProps) {
  const theme = useTheme()
  const [held, setHeld] = useState(false)
  const repeated = useRef(false)
  const step = useEffectEvent(() => {
    repeated.current = true
    onPress()
  })
  useEffect(() => {
    if (!held) return
    const repeat = () => {
      step()
      timer = setTimeout(repeat, REPEAT_MS)
    }
    let timer = setTimeout(repeat, REPEAT_AFTER_MS)
    return () => clearTimeout(timer)
  }, [held])
  return (
    <Pressable
      role="button"
      aria-label={label}
      hitSlop={4}
      onPressIn={() => {
        repeated.current = false
        setHeld(true)
      }}
      onPressOut={() => setHeld(false)}
      onPress={() => {
        if (!repeated.current) onPress()
        repeated.current = false
      }}
      style={({ pressed }) => [glassSurface(theme, radius.full), styles.button, pressed && { opacity: 0.6 }]}
    >
      <Icon name={icon} size={18} color={theme.c.accent} />
    </Pressable>
  )
}

const styles = StyleSheet.create({
  row: { flexWrap: 'wrap', alignItems: 'center', justifyContent: 'space-between', gap: space.sm },
  // Hours before minutes in both languages.
  clock: { flexDirection: 'row', alignItems: 'center', gap: space.xs },
  digits: { minWidth: 26 },
  button: { width: 36, height: 36, alignItems: 'center', justifyContent: 'center' },
})
