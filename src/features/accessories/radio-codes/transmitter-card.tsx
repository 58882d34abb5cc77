import { type ReactNode, useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { FieldLabel } from '@/components/form/field-label'
import type { TextKey } from '@/i18n/dictionaries/dictionary'
import { inDigits } from '@/i18n/digits'
import { ltrIsolate, useRowDir } from '@/i18n/direction'
import { useT } from '@/i18n/lookup'
import type { useBusy } from '@/lib/use-busy'
import { PLACE_ICON, placeOf } from '@/model/doors/places'
import {
  checkRadioForm,
  cleanCodeInput,
  cleanPeriodInput,
  hasHubChanged,
  letterOf,
  type RadioCodeResult,
  radioResultMessage,
} from '@/model/doors/radio-form'
import type { Endpoint } from '@/model/records/endpoint'
import { type RemoteAction, RF_DEFAULT_T_US } from '@/protocol/commands'
import { AppText } from '@/ui/app-text'
import { AuthField } from '@/ui/auth-field'
import { Button } from '@/ui/button'
import { GlassCard } from '@/ui/glass-card'
import { Icon } from '@/ui/icon'
import { MirroredRow } from '@/ui/mirrored-row'
import { PressableScale } from '@/ui/pressable-scale'
import { glassWell, radius, space, useTheme } from '@/ui/theme'
import type { CodeCapture } from './capture'
import { CaptureControls } from './capture-controls'

export interface RadioEdit {
  /** Lower-case hexadecimal digits. */
  code: string
  /** Pulse width in µs. */
  t: number
}

interface TransmitterCardProps {
  capture: CodeCapture
  action: RemoteAction
  door?: Endpoint
  /** Undefined until the hub has told. */
  sendsCode?: boolean
  /** What the server keeps. */
  saved?: RadioEdit
  open: boolean
  /** A change runs on this card or another one. */
  busy: boolean
  run: ReturnType<typeof useBusy>['run']
  onToggle(): void
  /** Saves a code; without one the button presses the remote board again. */
  onChange(edit?: RadioEdit): Promise<RadioCodeResult>
  /** The radio is free again. */
  onCaptureOver(): void
}

/** One remote button of a hub, and the code that it sends in place of pressing the gate's remote board. */
export function TransmitterCard({
  capture,
  action,
  door,
  sendsCode,
  saved,
  open,
  busy,
  run,
  onToggle,
  onChange,
  onCaptureOver,
}: TransmitterCardProps) {
  const { t, lang } = useT()
  const [edits, setEdits] = useState<{ code?: string; period?: string }>({})
  const [message, setMessage] = useState<TextKey>()
  const [wasOpen, setWasOpen] = useState(open)
  if (open !== wasOpen) {
    setWasOpen(open)
    if (!open) setMessage(undefined)
  }
  const isOfCapture = message !== undefined && OF_CAPTURE.test(message)
  // As long as the hub or the server may hold a code. The message asks to press this very button.
  const canClear = sendsCode !== false || saved !== undefined || message === 'doors.radioClearLockOnly'
  const code = edits.code ?? saved?.code.toUpperCase() ?? ''
  const period = edits.period ?? String(saved?.t ?? RF_DEFAULT_T_US)
  const check = checkRadioForm(code, period)

  const apply = (edit?: RadioEdit) =>
    run(async () => {
      // The phone talks to one device at a time.
      await capture.stop()
      const result = await onChange(edit)
      if (!edit && hasHubChanged(result)) setEdits(({ period }) => ({ code: '', period }))
      setMessage(radioResultMessage(result, !edit))
    })

  return (
    <GlassCard style={styles.card}>
      <Header action={action} door={door} sendsCode={sendsCode} open={open} onToggle={onToggle} />
      {open && (
        <View style={styles.body}>
          <CaptureControls
            capture={capture}
            busy={busy}
            check={check}
            onRead={(read, width) => setEdits({ code: cleanCodeInput(read), period: String(width) })}
            onMessage={setMessage}
            onOver={onCaptureOver}
          />
          {isOfCapture && <Message text={message} />}
          <Field label={t('transmitter.code')} hint={t('transmitter.codeHint')}>
            <AuthField
              aria-label={t('transmitter.code')}
              value={code}
              onChangeText={text => setEdits({ ...edits, code: cleanCodeInput(text) })}
              maxLength={8}
              autoCapitalize="characters"
              autoCorrect={false}
              autoComplete="off"
              editable={!busy}
              style={[styles.ltr, styles.code]}
            />
          </Field>
          <Field label={t('transmitter.period')} hint={t('transmitter.periodHint')}>
            <AuthField
              aria-label={t('transmitter.period')}
              value={inDigits(period, lang)}
              onChangeText={text => setEdits({ ...edits, period: cleanPeriodInput(text) })}
              maxLength={3}
              keyboardType="number-pad"
              editable={!busy}
              style={styles.ltr}
            />
          </Field>
          <Warning />
          <Button
            title={t('transmitter.save')}
            lines={2}
            fullWidth
            loading={busy}
            disabled={code === ''}
            onPress={() =>
              check.ok ? apply({ code: check.code, t: check.t }) : setMessage('doors.radioInvalid')
            }
          />
          {message && !isOfCapture && <Message text={message} />}
          {canClear && (
            <Button
              variant="ghost"
              title={t('transmitter.useBoard')}
              lines={2}
              disabled={busy}
              onPress={() => apply()}
            />
          )}
        </View>
      )}
    </GlassCard>
  )
}

type HeaderProps = Pick<TransmitterCardProps, 'action' | 'door' | 'sendsCode' | 'open' | 'onToggle'>

function Header({ action, door, sendsCode, open, onToggle }: HeaderProps) {
  const theme = useTheme()
  const { c } = theme
  const { t } = useT()
  const name = `${t('doors.button')} ${ltrIsolate(letterOf(action))}`
  const title = door ? `${name} · ${door.label}` : name
  return (
    <PressableScale role="button" aria-expanded={open} onPress={onToggle}>
      <MirroredRow style={styles.header}>
        <View style={[glassWell(theme, radius.full), styles.well]}>
          <Icon name={door ? PLACE_ICON[placeOf(door)] : 'radio-outline'} size={20} color={c.accent} />
        </View>
        <View style={styles.titles}>
          <AppText weight="bold">{title}</AppText>
          {sendsCode !== undefined && <StatePill on={sendsCode} />}
        </View>
        <Icon name={open ? 'chevron-up' : 'chevron-down'} size={20} color={c.textFaint} />
      </MirroredRow>
    </PressableScale>
  )
}

function StatePill({ on }: { on: boolean }) {
  const theme = useTheme()
  const { c } = theme
  const { t } = useT()
  const flexDirection = useRowDir()
  const ink = on ? c.accent : c.textDim
  return (
    <View
      style={[
        on ? { backgroundColor: c.accentSoft, borderRadius: radius.full } : glassWell(theme, radius.full),
        styles.pill,
        { flexDirection, alignSelf: flexDirection === 'row' ? 'flex-start' : 'flex-end' },
      ]}
    >
      <Icon name="radio-outline" size={14} color={ink} />
      <AppText variant="caption" weight="semi" color={ink} style={{ flexShrink: 1 }}>
        {t(on ? 'transmitter.on' : 'transmitter.off')}
      </AppText>
    </View>
  )
}

function Field({ label, hint, children }: { label: string; hint: string; children: ReactNode }) {
  const { c } = useTheme()
  return (
    <View style={{ gap: 6 }}>
      <FieldLabel text={label} />
      {children}
      <AppText variant="caption" color={c.textDim}>
        {hint}
      </AppText>
    </View>
  )
}

function Warning() {
  const { c } = useTheme()
  const { t } = useT()
  return (
    <View style={[styles.warning, { flexDirection: useRowDir(), backgroundColor: c.warmSoft }]}>
      <Icon name="warning-outline" size={20} color={c.warmInk} />
      <AppText variant="label" color={c.warmInk} style={{ flex: 1 }}>
        {t('transmitter.warning')}
      </AppText>
    </View>
  )
}

/** Told beside the controls of the capture, the others beside the buttons that save and clear. */
const OF_CAPTURE = /^doors\.radio(Capture|Test)/

const BAD: TextKey[] = [
  'transmitter.pin.offline',
  'common.error.generic',
  'doors.radioFailed',
  'doors.radioInvalid',
  'doors.radioCaptureNone',
  'doors.radioCaptureNotEv',
  'doors.radioCaptureLost',
]

function Message({ text }: { text: TextKey }) {
  const { c } = useTheme()
  const { t } = useT()
  return (
    <AppText variant="label" role="status" center color={BAD.includes(text) ? c.danger : c.textDim}>
      {t(text)}
    </AppText>
  )
}

const styles = StyleSheet.create({
  card: { padding: space.lg, gap: space.lg },
  header: { alignItems: 'center', gap: space.md },
  well: { width: 44, height: 44, alignItems: 'center', justifyContent: 'center' },
  titles: { flex: 1, gap: 4 },
  pill: { alignItems: 'center', gap: 6, paddingHorizontal: 10, paddingVertical: 3 },
  body: { gap: space.lg },
  // Codes and widths read from left to right in every language.
  ltr: { textAlign: 'left', writingDirection: 'ltr' },
  code: { letterSpacing: 3 },
  warning: { alignItems: 'center', gap: space.sm, padding: space.md, borderRadius: radius.cardInner },
})
