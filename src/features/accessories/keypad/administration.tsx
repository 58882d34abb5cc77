import { useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { hubProblem } from '@/ble/keypads/error-key'
import { pushLockAllowlist } from '@/ble/keypads/hub-update'
import { SectionNote } from '@/components/rows/section'
import type { KeypadRecord } from '@/core/api/keypads'
import type { TextKey } from '@/i18n/dictionaries/dictionary'
import { useT } from '@/i18n/lookup'
import { useBusy } from '@/lib/use-busy'
import type { Module } from '@/model/records/module'
import { useLeave } from '@/navigation/leave'
import { facts } from '@/platform'
import { useStore } from '@/store/device-store'
import { Button } from '@/ui/button'
import { WebNativeOnlyNote } from '@/ui/native-only'
import { ConfirmModal } from '@/ui/overlays/confirm-modal'
import { space, useTheme } from '@/ui/theme'
import { Ending } from '../notes'

/** Brings the hub its key list and codes, and tells how that went. Answers whether the hub has them. */
async function updateAndTell(hub: Module, isSealed: boolean, t: (key: TextKey) => string): Promise<boolean> {
  const problem = await hubProblem(pushLockAllowlist(hub.deviceId, hub.canonicalId, isSealed))
  useStore.getState().showToast(t(problem ?? 'keypad.lock.updated'))
  return problem === undefined
}

/** The keypad was removed, and its hub still obeys it. */
export function RemovedPending({ hub, isSealed }: { hub: Module; isSealed: boolean }) {
  const { c } = useTheme()
  const { t } = useT()
  const leave = useLeave()
  const { busy, run } = useBusy()
  const retry = () =>
    run(async () => {
      if (await updateAndTell(hub, isSealed, t)) leave()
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

interface AdministrationProps {
  hub: Module
  keypad: KeypadRecord
  /** The keypad gets its codes. */
  isSending: boolean
  /** The keypad is being removed. */
  isLeaving: boolean
  onUpdated(): void
  onRemove(): void
}

/** Updates the hub, or takes the keypad from it: one at a time. */
export function Administration({
  hub,
  keypad,
  isSending,
  isLeaving,
  onUpdated,
  onRemove,
}: AdministrationProps) {
  const { t } = useT()
  const update = useBusy()
  const [isAsking, setAsking] = useState(false)

  const onUpdate = () =>
    update.run(async () => {
      await updateAndTell(hub, keypad.sealed, t)
      if (keypad.sealed) onUpdated()
    })

  return (
    <View style={styles.administration}>
      {!facts.IS_WEB && (
        <>
          <SectionNote>{t('keypad.lock.hint')}</SectionNote>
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
        disabled={update.busy || isSending}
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
  administration: { gap: space.md, marginTop: space.xl },
})
