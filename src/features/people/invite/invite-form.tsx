import { useRef, useState } from 'react'
import { type ScrollViewInstance, StyleSheet, type TextInputInstance, View } from 'react-native'
import { EntryField } from '@/components/form/entry-field'
import { Section } from '@/components/rows/section'
import { flavor } from '@/i18n/app-variant'
import { inDigits } from '@/i18n/digits'
import { ltrIsolate } from '@/i18n/direction'
import { useT } from '@/i18n/lookup'
import { toAsciiDigits } from '@/lib/ascii-digits'
import type { House } from '@/model/records/house'
import { useGoBack } from '@/navigation/go-back'
import { Button } from '@/ui/button'
import { DetailHeader } from '@/ui/detail-header'
import { ConfirmModal } from '@/ui/overlays/confirm-modal'
import { Screen } from '@/ui/screen'
import { TapShield } from '@/ui/settled'
import { space } from '@/ui/theme'
import { InviteRightSwitch } from '../person/capabilities-card'
import type { InviteField } from './invite-rules'
import { DoorsSection, EndSection, HoursSection, KindSection } from './invite-sections'
import { useInvite } from './use-invite'

interface InviteFormProps {
  house: House | undefined
  /** The form is complete and goes out now. */
  onSend(): void
}

export function InviteForm({ house, onSend }: InviteFormProps) {
  const { t, lang, isRTL } = useT()
  const goBack = useGoBack()
  const invite = useInvite(house)
  const { entry, change, problems, busy, replaced, keep } = invite
  const problemOf = (field: InviteField) => problems[field] && t(problems[field])

  const page = useRef<ScrollViewInstance>(null)
  const [jumps, setJumps] = useState(0)
  const places = useRef<Partial<Record<InviteField, number>>>({})
  const nameInput = useRef<TextInputInstance>(null)
  const phoneInput = useRef<TextInputInstance>(null)
  const placeOf = (field: InviteField) => ({
    onLayout: ({ nativeEvent }: { nativeEvent: { layout: { y: number } } }) => {
      places.current[field] = nativeEvent.layout.y
    },
  })

  function send() {
    const field = invite.send(onSend)
    if (!field) return
    setJumps(jumps + 1)
    page.current?.scrollTo({ y: Math.max(0, (places.current[field] ?? 0) - space.lg), animated: true })
    if (field === 'name') nameInput.current?.focus()
    if (field === 'phone') phoneInput.current?.focus()
  }

  return (
    <Screen scrollRef={page}>
      <DetailHeader title={t('invite.title')} titleLines={2} subtitle={t('invite.sub')} onBack={goBack} />
      <KindSection invite={invite} />

      <Section title={t('invite.field.name')} {...placeOf('name')}>
        <EntryField
          ref={nameInput}
          value={entry.name}
          onChangeText={name => change({ name })}
          onBlur={() => invite.leave('name')}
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
          value={entry.phone}
          onChangeText={text => change({ phone: inDigits(toAsciiDigits(text), lang) })}
          onBlur={() => invite.leave('phone')}
          problem={problemOf('phone')}
          placeholder={usePhoneExample()}
          aria-label={t('invite.field.phone')}
          keyboardType="phone-pad"
          autoComplete="off"
          // An empty field has no letter to take its direction from.
          style={entry.phone === '' ? isRTL && styles.persian : styles.number}
        />
      </Section>

      <View {...placeOf('doors')}>
        <DoorsSection invite={invite} />
      </View>
      <HoursSection invite={invite} />
      <EndSection invite={invite} />
      {invite.givesPermissions && (
        <Section title={t('invite.caps.title')}>
          <InviteRightSwitch value={entry.mayInvite} onValueChange={mayInvite => change({ mayInvite })} />
        </Section>
      )}

      <Button
        title={t(busy ? 'invite.sending' : 'invite.send')}
        loading={busy}
        fullWidth
        onPress={send}
        style={styles.send}
      />
      <ConfirmModal
        visible={replaced !== undefined}
        title={replaced?.name ?? ''}
        message={t('invite.replaces', { ...replaced })}
        confirmLabel={t('invite.send')}
        onClose={keep}
        onConfirm={() => {
          keep()
          invite.send(onSend, true)
        }}
      />
      {/* A second tap on "Send" would choose the door that the page has brought under the finger. */}
      <TapShield key={jumps} />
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
  number: { textAlign: 'left', writingDirection: 'ltr' },
  persian: { writingDirection: 'rtl' },
  send: { marginTop: space.xl },
})
