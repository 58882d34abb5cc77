import { useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { Section } from '@/components/rows/section'
import type { KeypadCode } from '@/core/api/keypads'
import { currentSession } from '@/core/session/auth-store'
import type { TextKey } from '@/i18n/dictionaries/dictionary'
import { apiErrorMessage } from '@/i18n/error-texts'
import { useT } from '@/i18n/lookup'
import { httpStatusOf, isUnclear } from '@/lib/http-failure'
import type { Module } from '@/model/records/module'
import { useStore } from '@/store/device-store'
import { AppText } from '@/ui/app-text'
import { Button } from '@/ui/button'
import { Icon } from '@/ui/icon'
import { Card } from '@/ui/list'
import { ConfirmModal } from '@/ui/overlays/confirm-modal'
import { space, useTheme } from '@/ui/theme'
import { changeCode, createCode, removeCode } from './changes'
import { CodeCard } from './code-card'
import { CodeForm, type CodeValues } from './code-form'
import type { KnownKeypad } from './use-keypad'

/** `known`: the codes before. */
type Form = { kind: 'add'; known: KeypadCode[] } | { kind: 'pin' | 'person'; code: KeypadCode }

interface CodesProps {
  hub: Module
  known: KnownKeypad
  /** After a change, also one that may have been made. Resolves once the page shows it. */
  onChange(): Promise<void>
}

/** Who has a code for the keypad, and what can be changed about it. */
export function Codes({ hub, known: { keypad, codes, isOutdated }, onChange }: CodesProps) {
  const { c } = useTheme()
  const { t } = useT()
  const [form, setForm] = useState<Form>()
  const [removing, setRemoving] = useState<KeypadCode>()
  const { sealed } = keypad
  const showToast = useStore(state => state.showToast)

  async function save({ pin, owner, until }: CodeValues) {
    if (!form) return
    const session = currentSession()
    const change =
      form.kind === 'add'
        ? createCode(keypad, { pin, ...owner, valid_until: until?.toISOString() ?? null }, form.known)
        : changeCode(keypad, form.code.id, form.kind === 'pin' ? { pin } : owner)
    const text = await change.then(
      () => savedText(form, sealed),
      (failure): TextKey => {
        // Somebody else has removed the code or the keypad, and the form goes with it.
        if (httpStatusOf(failure) === 404) return 'keypad.err.save'
        if (isUnclear(failure)) void onChange()
        throw failure
      },
    )
    if (session !== currentSession()) return
    showToast(t(text))
    // By then somebody may be changing the next code.
    setForm(shown => (shown === form ? undefined : shown))
    await onChange()
  }

  async function remove({ id }: KeypadCode) {
    setRemoving(undefined)
    const text = await removeCode(keypad, id).then(
      () => t(sealed ? 'keypad.code.removeBodyLock' : 'keypad.code.removed'),
      failure => apiErrorMessage(failure, t('keypad.err.save')),
    )
    showToast(text)
    await onChange()
  }

  const formFor = (target: Form) => (
    <CodeForm
      key={target.kind}
      kind={target.kind}
      moduleId={hub.id}
      owner={
        target.kind === 'person'
          ? { userId: target.code.user ? String(target.code.user.id) : undefined, label: target.code.label }
          : undefined
      }
      isSealed={sealed}
      onSave={save}
      onClose={() => setForm(undefined)}
    />
  )

  return (
    <Section title={t('keypad.codes')} style={styles.codes}>
      {codes.length === 0 && !isOutdated && form?.kind !== 'add' && (
        <Card>
          <AppText color={c.textDim}>{t('keypad.codes.empty')}</AppText>
        </Card>
      )}
      {codes.map(code => {
        const open = form && form.kind !== 'add' && form.code.id === code.id ? form : undefined
        return (
          <View key={code.id} style={styles.code}>
            <CodeCard
              code={code}
              isOpen={open !== undefined}
              onChangePin={() => setForm({ kind: 'pin', code })}
              onChangePerson={() => setForm({ kind: 'person', code })}
              onRemove={() => setRemoving(code)}
            />
            {open && formFor(open)}
          </View>
        )
      })}
      {form?.kind === 'add' ? (
        formFor(form)
      ) : (
        <Button
          title={t('keypad.code.add')}
          variant="secondary"
          icon={<Icon name="add" size={20} color={c.text} />}
          // Should its answer be lost, a new code is found by those that were known before.
          disabled={isOutdated}
          onPress={() => setForm({ kind: 'add', known: codes })}
        />
      )}
      <ConfirmModal
        visible={removing !== undefined}
        destructive
        title={t('keypad.code.removeTitle')}
        message={t(sealed ? 'keypad.code.removeBodyLock' : 'keypad.code.removeBody')}
        confirmLabel={t('common.remove')}
        onClose={() => setRemoving(undefined)}
        onConfirm={() => removing && remove(removing)}
      />
    </Section>
  )
}

function savedText(form: Form, sealed: boolean): TextKey {
  if (form.kind === 'person') return 'keypad.code.personChanged'
  // New digits give it no new end.
  if (form.kind === 'pin' && form.code.is_expired) return 'keypad.code.stillExpired'
  if (sealed) return 'keypad.code.savedLock'
  return form.kind === 'add' ? 'keypad.code.saved' : 'keypad.code.pinChanged'
}

const styles = StyleSheet.create({
  codes: { gap: space.md },
  code: { gap: space.sm },
})
