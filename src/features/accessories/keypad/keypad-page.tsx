import { useLocalSearchParams } from 'expo-router'
import { useState } from 'react'
import { ActivityIndicator, StyleSheet, View } from 'react-native'
import { keypadBleErrorKey } from '@/ble/keypads/error-key'
import { pushLockAllowlist } from '@/ble/keypads/hub-update'
import { useLoadTold } from '@/components/use-load-told'
import type { KeypadCode } from '@/core/api/keypads'
import { ltrIsolate, type TextKey, useT } from '@/i18n/i18n'
import { apiErrorMessage } from '@/i18n/phone-and-errors'
import { useBusy } from '@/lib/use-busy'
import { moduleDisplayName } from '@/model/records/endpoint-labels'
import type { Module } from '@/model/records/module'
import { useGoBack } from '@/navigation/go-back'
import { useLeave } from '@/navigation/leave'
import { facts } from '@/platform'
import { useStore } from '@/store/device-store'
import { DetailHeader } from '@/ui/glass'
import { Icon } from '@/ui/icon'
import { WebNativeOnlyNote } from '@/ui/native-only'
import { space, useTheme } from '@/ui/theme'
import { AppText, Button, Card, ConfirmModal, Screen } from '@/ui/ui'
import { changeCode, createCode, removeCode, removeKeypad } from './changes'
import { CodeCard } from './code-card'
import { CodeForm, type CodeValues } from './code-form'
import { Ending } from './pieces'
import { SyncCard } from './sync-card'
import { type KnownKeypad, useKeypad } from './use-keypad'

/** One keypad of a hub: whether it works, and who has a code for it. */
export function KeypadPage() {
  const { id, keypad } = useLocalSearchParams<{ id: string; keypad: string }>()
  const { c } = useTheme()
  const { t } = useT()
  const goBack = useGoBack()
  const isTold = useLoadTold()
  const hub = useStore(state => state.modules.find(module => module.id === id))
  if (hub?.myCanManageSettings) return <OfHub key={`${id} ${keypad}`} hub={hub} keypadId={Number(keypad)} />
  return (
    <Screen>
      <DetailHeader title={t('keypad.generic')} subtitle={hub && moduleDisplayName(hub)} onBack={goBack} />
      {hub || isTold ? (
        <AppText color={c.textDim} center style={styles.message}>
          {t('keypad.ownerOnly')}
        </AppText>
      ) : (
        <ActivityIndicator color={c.accent} style={styles.message} />
      )}
    </Screen>
  )
}

function OfHub({ hub, keypadId }: { hub: Module; keypadId: number }) {
  const { c } = useTheme()
  const { t } = useT()
  const goBack = useGoBack()
  const leave = useLeave()
  const page = useKeypad(hub.deviceId, keypadId)
  const removal = useBusy()
  /** The keypad was removed, and its hub hasn't heard of that: no answer of the server makes this page of no use. */
  const [isPending, setPending] = useState(false)
  const { known, problem, reload } = page
  const isGone = problem === 'gone' && !removal.busy

  const remove = ({ keypad }: KnownKeypad) =>
    removal.run(async () => {
      const { showToast } = useStore.getState()
      const isTold = await removeKeypad(hub, keypad).catch(failure => {
        showToast(apiErrorMessage(failure, t('keypad.err.save')))
      })
      setPending(isTold === false)
      if (!isTold) return undefined
      showToast(t('keypad.removed'))
      leave()
      return 'leaving'
    })
  return (
    <Screen>
      <DetailHeader
        title={known?.keypad.label || t('keypad.generic')}
        titleLines={2}
        subtitle={
          known
            ? `${t('keypad.opensEntrance')} · ${ltrIsolate(known.keypad.keypad_id)}`
            : moduleDisplayName(hub)
        }
        onBack={goBack}
      />
      {known && isPending ? (
        <RemovedPending hub={hub} isSealed={known.keypad.sealed} />
      ) : known && !isGone ? (
        <Keypad hub={hub} page={page} known={known} isLeaving={removal.busy} onRemove={() => remove(known)} />
      ) : problem ? (
        <View style={styles.message}>
          <AppText color={c.textDim} center>
            {t(problem === 'gone' ? 'keypad.gone' : 'keypad.loadFailed')}
          </AppText>
          {problem === 'failed' && (
            <Button title={t('common.tryAgain')} variant="secondary" onPress={reload} />
          )}
        </View>
      ) : (
        <ActivityIndicator color={c.accent} style={styles.message} />
      )}
    </Screen>
  )
}

/** Brings the hub its key list and codes, and tells how that went. Answers whether the hub has them. */
async function updateHub(hub: Module, isSealed: boolean, t: (key: TextKey) => string): Promise<boolean> {
  const result = await pushLockAllowlist(hub.deviceId, hub.canonicalId, isSealed).then(
    isHeld => (isHeld ? 'keypad.lock.updated' : 'keypad.err.lockRefused'),
    failure => keypadBleErrorKey(failure, 'lock'),
  )
  useStore.getState().showToast(t(result))
  return result === 'keypad.lock.updated'
}

function RemovedPending({ hub, isSealed }: { hub: Module; isSealed: boolean }) {
  const { c } = useTheme()
  const { t } = useT()
  const leave = useLeave()
  const { busy, run } = useBusy()
  const retry = () =>
    run(async () => {
      if (await updateHub(hub, isSealed, t)) leave()
      return undefined
    })
  return (
    <Ending
      icon="warning-outline"
      color={c.warm}
      title={t('keypad.removedPending')}
      body={t('keypad.removedPendingBody')}
    >
      {facts.IS_WEB ? (
        <WebNativeOnlyNote />
      ) : (
        <Button title={t('keypad.lock.retry')} loading={busy} fullWidth onPress={retry} />
      )}
      <Button
        title={t('common.done')}
        variant="secondary"
        disabled={busy}
        fullWidth
        onPress={() => leave()}
      />
    </Ending>
  )
}

type Form = { kind: 'add' } | { kind: 'pin' | 'person'; code: KeypadCode }

interface KeypadProps {
  hub: Module
  page: ReturnType<typeof useKeypad>
  known: KnownKeypad
  /** It is being removed. */
  isLeaving: boolean
  onRemove(): void
}

function Keypad({ hub, page, known, isLeaving, onRemove }: KeypadProps) {
  const { c } = useTheme()
  const { t } = useT()
  const [form, setForm] = useState<Form>()
  const [leaving, setLeaving] = useState<KeypadCode>()
  const { keypad, codes } = known
  const { sealed } = keypad
  const { showToast } = useStore.getState()

  async function save({ pin, owner, until }: CodeValues, wasUnclear: boolean) {
    if (!form) return
    if (form.kind === 'add') {
      const code = { pin, ...owner, valid_until: until?.toISOString() ?? null }
      await createCode(keypad, code, codes, wasUnclear)
    } else await changeCode(keypad, form.code.id, form.kind === 'pin' ? { pin } : owner)
    showToast(t(savedText(form.kind, sealed)))
    setForm(undefined)
    await page.reload()
  }

  async function remove({ id }: KeypadCode) {
    setLeaving(undefined)
    const text = await removeCode(keypad, id).then(
      () => t(sealed ? 'keypad.code.savedLock' : 'keypad.code.removed'),
      failure => apiErrorMessage(failure, t('keypad.err.save')),
    )
    showToast(text)
    await page.reload()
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
    <View style={styles.page}>
      <SyncCard hub={hub} page={page} />
      <AppText variant="label" weight="bold" role="heading" style={styles.heading}>
        {t('keypad.codes')}
      </AppText>
      {codes.length === 0 && form?.kind !== 'add' && (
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
              onRemove={() => setLeaving(code)}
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
          onPress={() => setForm({ kind: 'add' })}
        />
      )}
      <Administration hub={hub} page={page} known={known} isLeaving={isLeaving} onRemove={onRemove} />
      <ConfirmModal
        visible={leaving !== undefined}
        destructive
        title={t('keypad.code.removeTitle')}
        message={t(sealed ? 'keypad.code.removeBodyLock' : 'keypad.code.removeBody')}
        confirmLabel={t('common.remove')}
        onClose={() => setLeaving(undefined)}
        onConfirm={() => leaving && remove(leaving)}
      />
    </View>
  )
}

function savedText(kind: Form['kind'], sealed: boolean): TextKey {
  if (kind === 'person') return 'keypad.code.personChanged'
  if (sealed) return 'keypad.code.savedLock'
  return kind === 'add' ? 'keypad.code.saved' : 'keypad.code.pinChanged'
}

/** Updates the hub, or takes the keypad from it: one at a time. */
function Administration({ hub, page, known: { keypad }, isLeaving, onRemove }: KeypadProps) {
  const { c } = useTheme()
  const { t } = useT()
  const update = useBusy()
  const [isAsking, setAsking] = useState(false)

  const onUpdate = () =>
    update.run(async () => {
      await updateHub(hub, keypad.sealed, t)
      if (keypad.sealed) void page.reload()
      return undefined
    })

  return (
    <View style={styles.administration}>
      {!facts.IS_WEB && (
        <>
          <AppText variant="caption" color={c.textDim}>
            {t('keypad.lock.hint')}
          </AppText>
          <Button
            title={t('keypad.lock.retry')}
            variant="secondary"
            loading={update.busy}
            disabled={isLeaving}
            onPress={onUpdate}
          />
        </>
      )}
      <Button
        title={t('keypad.remove')}
        variant="danger"
        loading={isLeaving}
        disabled={update.busy}
        onPress={() => setAsking(true)}
      />
      <ConfirmModal
        visible={isAsking}
        destructive
        title={t('keypad.removeTitle')}
        message={t('keypad.removeBody')}
        confirmLabel={t('common.remove')}
        onClose={() => setAsking(false)}
        onConfirm={() => {
          setAsking(false)
          onRemove()
        }}
      />
    </View>
  )
}

const styles = StyleSheet.create({
  message: { marginTop: space.xxxl, gap: space.lg },
  page: { gap: space.md },
  heading: { marginTop: space.md },
  code: { gap: space.sm },
  administration: { gap: space.md, marginTop: space.xl },
})
