import { useRef, useState } from 'react'
import { type ScrollViewInstance, StyleSheet, type TextInputInstance, View } from 'react-native'
import { ExpiryPicker } from '@/components/expiry/expiry-picker'
import { EntryField, ProblemLine } from '@/components/form/entry-field'
import { DoorHoursEditor } from '@/components/hours/door-hours-editor'
import { Section } from '@/components/rows/section'
import { useAuthUser } from '@/core/session/auth-store'
import { serverNowMs } from '@/core/session/server-clock'
import { flavor } from '@/i18n/app-variant'
import { fmtDateL, inDigits, ltrIsolate, useT } from '@/i18n/i18n'
import { toAsciiDigits } from '@/lib/ascii-digits'
import { useBusy } from '@/lib/use-busy'
import { type AccessHours, issueMessage } from '@/model/access-hours'
import {
  alarmSensorDoor,
  allowedInviteKinds,
  type InviteKind,
  initialDoorSelection,
  inviteDoorRows,
  inviteHoursTargets,
  inviteShareCap,
} from '@/model/people-rules'
import { moduleDisplayName } from '@/model/records/endpoint-labels'
import type { House } from '@/model/records/house'
import { useGoBack } from '@/navigation/go-back'
import { useStore } from '@/store/device-store'
import { useHouseStore } from '@/store/house-store'
import { Chip, DetailHeader, GlassCard } from '@/ui/glass'
import { space } from '@/ui/theme'
import { AppText, Button, Screen, Segmented } from '@/ui/ui'
import { endOfDayIn } from '../end-of-day'
import { InviteRightSwitch } from '../person/capabilities-card'
import { Hint } from '../pieces'
import { DoorChoice } from './door-choice'
import {
  firstProblemField,
  type InviteField,
  invitedNumber,
  inviteProblems,
  inviteTargets,
} from './invite-rules'

const ALL_JUDGED = { name: true, phone: true, doors: true }

interface InviteFormProps {
  house: House | undefined
  /** The form is complete and goes out now. */
  onSend(): void
}

export function InviteForm({ house, onSend }: InviteFormProps) {
  const { t, lang, isRTL } = useT()
  const goBack = useGoBack()

  // ── What the person has entered ───────────────────────────────────────────
  const [chosenKind, setKind] = useState<InviteKind>('guest')
  const [name, setName] = useState('')
  const [phone, setPhone] = useState('')
  const [selection, setSelection] = useState<string[]>()
  const [hours, setHours] = useState<Record<string, AccessHours>>({})
  const [alarmOutside, setAlarmOutside] = useState<Record<string, boolean>>({})
  const [chosenEnd, setEnd] = useState(() => endOfDayIn(7))
  const [mayInvite, setMayInvite] = useState(false)
  const [judged, setJudged] = useState({ name: false, phone: false, doors: false })
  const { busy, run } = useBusy()

  // ── What may be given ─────────────────────────────────────────────────────
  const me = useAuthUser()
  const houses = useHouseStore(state => state.houses)
  const modules = useStore(state => state.modules)
  const myUntil = useStore(state => state.users.find(({ you }) => you)?.accessUntil)
  const rows = inviteDoorRows(modules, house, houses, me)
  const kinds = allowedInviteKinds(house, me?.id, rows, inviteShareCap(rows, myUntil) !== undefined)
  const kind = chosenKind === 'member' && kinds.includes('member') ? 'member' : 'guest'

  // The doors may arrive after the page.
  const keys = rows.map(({ endpoint }) => endpoint.id)
  const selected = selection ?? initialDoorSelection(kind, keys)
  const chosen = rows.filter(({ endpoint }) => selected.includes(endpoint.id))
  const hasAll = rows.length > 0 && chosen.length === rows.length
  const cap = inviteShareCap(rows, myUntil, selected)
  const end = cap && cap < chosenEnd ? cap : chosenEnd
  const hoursTargets = inviteHoursTargets(rows, selected)
  const givesPermissions = house?.my_role === 'owner' && kind === 'member'

  // ── What is wrong ─────────────────────────────────────────────────────────
  const entries = { name, phone, doors: chosen.length }
  const problems = inviteProblems(entries, judged)
  const problemOf = (field: InviteField) => problems[field] && t(problems[field])
  const page = useRef<ScrollViewInstance>(null)
  const places = useRef<Partial<Record<InviteField, number>>>({})
  const nameInput = useRef<TextInputInstance>(null)
  const phoneInput = useRef<TextInputInstance>(null)
  const placeOf = (field: InviteField) => ({
    onLayout: ({ nativeEvent }: { nativeEvent: { layout: { y: number } } }) => {
      places.current[field] = nativeEvent.layout.y
    },
  })

  function leadTo(field: InviteField) {
    page.current?.scrollTo({ y: Math.max(0, (places.current[field] ?? 0) - space.lg), animated: true })
    if (field === 'name') nameInput.current?.focus()
    if (field === 'phone') phoneInput.current?.focus()
  }

  function send() {
    setJudged(ALL_JUDGED)
    const { showToast, addUser } = useStore.getState()
    const problem = firstProblemField(inviteProblems(entries, ALL_JUDGED))
    if (problem) return leadTo(problem)
    if (kind === 'guest' && end.getTime() <= serverNowMs()) return showToast(t('invite.guestInvalid'))
    const { targets, issue } = inviteTargets(chosen, hours, alarmOutside)
    if (issue) return showToast(issueMessage(issue, lang))
    return run(async () => {
      onSend()
      await addUser({
        name: name.trim(),
        handle: invitedNumber(phone),
        method: 'phone',
        targets,
        kind,
        validUntil: kind === 'guest' ? end.toISOString() : null,
        household: kind === 'member',
        ...(givesPermissions && { capabilities: { can_invite_members: mayInvite } }),
      })
      return undefined
    })
  }

  return (
    <Screen scrollRef={page}>
      <DetailHeader title={t('invite.title')} titleLines={2} subtitle={t('invite.sub')} onBack={goBack} />

      {kinds.length > 1 ? (
        <Section title={t('invite.kind')} style={styles.first}>
          <Segmented
            options={[
              { value: 'member', label: t('invite.kind.member') },
              { value: 'guest', label: t('invite.kind.guest') },
            ]}
            value={kind}
            onChange={next => {
              setKind(next)
              if (rows.length > 0) setSelection(next === 'member' ? keys : selected)
            }}
          />
          <Hint text={t(`invite.kind.${kind}.desc`)} />
        </Section>
      ) : (
        <View style={styles.kind}>
          <AppText variant="label" weight="bold">
            {t('invite.kind.only')}
          </AppText>
          <Hint text={t(`invite.kind.${kind}.desc`)} />
        </View>
      )}

      <Section title={t('invite.field.name')} {...placeOf('name')}>
        <EntryField
          ref={nameInput}
          value={name}
          onChangeText={setName}
          onBlur={() => setJudged(last => ({ ...last, name: true }))}
          problem={problemOf('name')}
          placeholder={t('invite.field.namePh')}
          aria-label={t('invite.field.name')}
          autoCapitalize="words"
          autoComplete="off"
          maxLength={150}
          returnKeyType="next"
          submitBehavior="submit"
          onSubmitEditing={() => phoneInput.current?.focus()}
        />
      </Section>

      <Section title={t('invite.field.phone')} {...placeOf('phone')}>
        <EntryField
          ref={phoneInput}
          value={phone}
          onChangeText={text => setPhone(inDigits(toAsciiDigits(text), lang))}
          onBlur={() => setJudged(last => ({ ...last, phone: true }))}
          problem={problemOf('phone')}
          placeholder={usePhoneExample()}
          aria-label={t('invite.field.phone')}
          keyboardType="phone-pad"
          autoComplete="off"
          // An empty field has no letter to take its direction from.
          style={phone === '' ? isRTL && styles.persian : styles.number}
        />
      </Section>

      <Section
        title={t('invite.assign')}
        {...placeOf('doors')}
        trailing={
          rows.length > 1 && (
            <Chip
              label={t(hasAll ? 'invite.selectNone' : 'invite.selectAll')}
              onPress={() => setSelection(hasAll ? [] : keys)}
              size="sm"
            />
          )
        }
      >
        {rows.length > 0 ? (
          <DoorChoice
            rows={rows}
            chosen={selected}
            onChange={setSelection}
            invalid={problems.doors !== undefined}
          />
        ) : (
          <Hint text={t('invite.noDoors')} />
        )}
        {rows.length > 0 && problems.doors && <ProblemLine text={t(problems.doors)} />}
        {chosen.length > 0 && <Hint text={t('invite.selected', { n: chosen.length })} />}
      </Section>

      {hoursTargets.length > 0 && (
        <Section title={t('hours.title')}>
          <Hint text={t('hours.hint')} />
          <GlassCard style={styles.card}>
            {hoursTargets.map(({ module, doors }) => (
              <View key={module.id}>
                {hoursTargets.length > 1 && <Hint text={moduleDisplayName(module)} />}
                <DoorHoursEditor
                  doors={doors}
                  value={hours[module.id] ?? {}}
                  onChange={value => setHours({ ...hours, [module.id]: value })}
                  alarmDoor={alarmSensorDoor(
                    module,
                    doors.map(({ id }) => id),
                  )}
                  alarmOutside={alarmOutside[module.id]}
                  onAlarmOutside={on => setAlarmOutside({ ...alarmOutside, [module.id]: on })}
                />
              </View>
            ))}
          </GlassCard>
        </Section>
      )}

      {kind === 'guest' && (
        <Section title={t('invite.access.until')}>
          <GlassCard style={styles.card}>
            <ExpiryPicker
              value={end}
              onChange={picked => setEnd(cap && cap < picked ? cap : picked)}
              lang={lang}
            />
          </GlassCard>
          <Hint
            text={cap ? t('invite.capHint', { date: fmtDateL(cap.getTime(), lang) }) : t('invite.guestHint')}
          />
        </Section>
      )}

      {givesPermissions && (
        <Section title={t('invite.caps.title')}>
          <InviteRightSwitch value={mayInvite} onValueChange={setMayInvite} />
        </Section>
      )}

      <Button
        title={t(busy ? 'invite.sending' : 'invite.send')}
        loading={busy}
        fullWidth
        onPress={send}
        style={styles.send}
      />
    </Screen>
  )
}

/** The example number keeps its order within a Persian sentence. */
function usePhoneExample() {
  const { t, isRTL } = useT()
  if (flavor().phoneNumbers === 'countryCode') return t('invite.phone.placeholder')
  const example = t('invite.field.phonePh')
  const isMarked = /[\u2066-\u2069]/.test(example)
  return isRTL && !isMarked ? example.replace(/[۰-۹][۰-۹ ]*[۰-۹]/, ltrIsolate) : example
}

const styles = StyleSheet.create({
  first: { marginTop: space.sm },
  kind: { marginTop: space.sm, gap: space.xs },
  number: { textAlign: 'left', writingDirection: 'ltr' },
  persian: { writingDirection: 'rtl' },
  card: { padding: space.lg, gap: space.md },
  send: { marginTop: space.xl },
})
