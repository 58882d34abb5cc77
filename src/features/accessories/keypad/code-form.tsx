import { type ReactNode, useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { endOfDayIn } from '@/components/expiry/end-of-day'
import { ExpiryPicker } from '@/components/expiry/expiry-picker'
import { FieldLabel } from '@/components/form/field-label'
import { RequestError } from '@/components/form/request-error'
import { useSaving } from '@/components/form/use-saving'
import { serverNowMs } from '@/core/session/server-clock'
import type { TextKey } from '@/i18n/dictionaries/dictionary'
import { useT } from '@/i18n/lookup'
import { FormError } from '@/lib/use-busy'
import { keypadCodeCandidates, normalizePin, type PinProblem, pinProblem } from '@/model/keypads/codes'
import { useStore } from '@/store/device-store'
import { AppText } from '@/ui/app-text'
import { AuthField } from '@/ui/auth-field'
import { Avatar } from '@/ui/avatar'
import { Button } from '@/ui/button'
import { Icon } from '@/ui/icon'
import { Card, Row } from '@/ui/list'
import { MirroredRow } from '@/ui/mirrored-row'
import { space, useTheme } from '@/ui/theme'
import { Toggle } from '@/ui/toggle'

interface CodeOwner {
  user: number | null
  label?: string
}

export interface CodeValues {
  /** ASCII digits. */
  pin: string
  owner: CodeOwner
  until: Date | undefined
}

interface CodeFormProps {
  kind: 'add' | 'pin' | 'person'
  moduleId: string
  /** Whose code it is now. */
  owner?: { userId?: string; label: string }
  /** The hub checks the codes, not the keypad. */
  isSealed: boolean
  onSave(values: CodeValues): Promise<void>
  onClose(): void
}

const PROBLEMS: Record<PinProblem, TextKey> = {
  empty: 'keypad.pin.empty',
  digits: 'keypad.pin.digits',
  short: 'keypad.pin.length',
  long: 'keypad.pin.length',
}

/** Asks for a new code, or for new digits or another person of one. */
export function CodeForm({ kind, moduleId, owner, isSealed, onSave, onClose }: CodeFormProps) {
  const { c } = useTheme()
  const { t, lang } = useT()
  const request = useSaving(t('keypad.err.save'))
  const [typed, setTyped] = useState('')
  const [person, setPerson] = useState(owner?.userId)
  const [label, setLabel] = useState(owner?.label ?? '')
  const [isTemporary, setTemporary] = useState(false)
  const [end, setEnd] = useState(() => endOfDayIn(7))

  const save = () =>
    request.run(async () => {
      const pin = normalizePin(typed)
      const problem = kind !== 'person' && pinProblem(pin)
      if (problem) throw new FormError(t(PROBLEMS[problem]))
      const until = kind === 'add' && isTemporary ? end : undefined
      if (until && until.getTime() <= serverNowMs()) throw new FormError(t('keypad.code.untilPast'))
      const values = {
        pin,
        owner: person ? { user: Number(person) } : { user: null, label: label.trim() },
        until,
      }
      await onSave(values)
    })

  const temporaryHint = t(isSealed ? 'keypad.code.temporaryHintLock' : 'keypad.code.temporaryHint')
  return (
    <Card style={styles.form}>
      {kind !== 'person' && (
        <Field label={t(kind === 'add' ? 'keypad.code.pin' : 'keypad.code.newPin')}>
          <AuthField
            value={typed}
            onChangeText={request.edit(setTyped)}
            aria-label={t(kind === 'add' ? 'keypad.code.pin' : 'keypad.code.newPin')}
            // Readable, and never cut: what is saved has to be what was meant.
            keyboardType="number-pad"
            autoComplete="off"
            importantForAutofill="no"
            autoFocus
            readOnly={request.busy}
            style={styles.pin}
          />
        </Field>
      )}
      {kind !== 'pin' && (
        <Field label={t('keypad.code.person')}>
          <People moduleId={moduleId} value={person} disabled={request.busy} onChange={setPerson} />
          {person === undefined && (
            <AuthField
              value={label}
              onChangeText={setLabel}
              aria-label={t('keypad.code.personNone')}
              placeholder={t('keypad.code.labelPlaceholder')}
              maxLength={60}
              readOnly={request.busy}
            />
          )}
        </Field>
      )}
      {kind === 'add' && (
        <MirroredRow style={styles.temporary}>
          {/* The switch says it. */}
          <View style={styles.fill} importantForAccessibility="no-hide-descendants">
            <AppText variant="label" weight="semi">
              {t('keypad.code.temporary')}
            </AppText>
            <AppText variant="caption" color={c.textDim}>
              {temporaryHint}
            </AppText>
          </View>
          <Toggle
            value={isTemporary}
            disabled={request.busy}
            aria-label={t('keypad.code.temporary')}
            hint={temporaryHint}
            onValueChange={setTemporary}
          />
        </MirroredRow>
      )}
      {kind === 'add' && isTemporary && (
        <Field label={t('keypad.code.endsAt')}>
          <ExpiryPicker value={end} onChange={request.edit(setEnd)} lang={lang} />
        </Field>
      )}
      <AppText variant="caption" color={c.textDim}>
        {t(kind === 'person' ? 'keypad.code.staysKnown' : 'keypad.code.notStored')}
      </AppText>
      <RequestError request={request} fallback={t('keypad.err.save')} />
      <MirroredRow style={styles.buttons}>
        <Button
          title={t('common.cancel')}
          variant="secondary"
          disabled={request.busy}
          onPress={onClose}
          style={styles.button}
        />
        <Button title={t('common.save')} loading={request.busy} onPress={save} style={styles.button} />
      </MirroredRow>
    </Card>
  )
}

function Field({ label, children }: { label: string; children: ReactNode }) {
  return (
    <View style={styles.field}>
      <FieldLabel text={label} />
      {children}
    </View>
  )
}

interface PeopleProps {
  moduleId: string
  value: string | undefined
  disabled: boolean
  onChange(person: string | undefined): void
}

function People({ moduleId, value, disabled, onChange }: PeopleProps) {
  const { c } = useTheme()
  const { t } = useT()
  const users = useStore(state => state.users)
  const [openedAt] = useState(Date.now)
  const people = keypadCodeCandidates(users, moduleId, openedAt)
  const isGuest = people.some(({ id, accessUntil }) => id === value && accessUntil?.[moduleId] !== undefined)
  const option = (id: string | undefined, name: string, mark: ReactNode) => (
    <Row
      key={id ?? ''}
      role="radio"
      aria-checked={value === id}
      disabled={disabled}
      onPress={() => onChange(id)}
      leading={mark}
      trailing={value === id && <Icon name="checkmark-circle" size={22} color={c.accent} />}
      style={styles.person}
    >
      <AppText variant="label" weight={value === id ? 'bold' : 'regular'}>
        {name}
      </AppText>
    </Row>
  )
  return (
    <>
      <View role="radiogroup" aria-label={t('keypad.code.person')}>
        {people.map(({ id, name, color }) =>
          option(id, name, <Avatar name={name} color={color} size={32} />),
        )}
        {option(
          undefined,
          t('keypad.code.personNone'),
          <Icon name="create-outline" size={22} color={c.textDim} />,
        )}
      </View>
      {isGuest && (
        <AppText variant="caption" color={c.textDim}>
          {t('keypad.code.guestHint')}
        </AppText>
      )}
    </>
  )
}

const styles = StyleSheet.create({
  form: { gap: space.lg },
  field: { gap: space.sm },
  // Read at arm's length, with the other hand on the keypad.
  pin: {
    height: 'auto',
    minHeight: 56,
    fontSize: 24,
    letterSpacing: 4,
    textAlign: 'left',
    writingDirection: 'ltr',
  },
  temporary: { alignItems: 'center', gap: space.md },
  fill: { flex: 1 },
  buttons: { gap: space.md },
  button: { flex: 1 },
  person: { paddingVertical: space.sm },
})
