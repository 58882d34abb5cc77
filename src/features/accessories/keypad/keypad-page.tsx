import { useLocalSearchParams } from 'expo-router'
import { useState } from 'react'
import { ActivityIndicator, StyleSheet } from 'react-native'
import { LoadFailed } from '@/components/load/load-failed'
import { ltrIsolate } from '@/i18n/direction'
import { apiErrorMessage } from '@/i18n/error-texts'
import { useT } from '@/i18n/lookup'
import { isUnclear } from '@/lib/http-failure'
import { useBusy } from '@/lib/use-busy'
import { moduleDisplayName } from '@/model/records/endpoint-labels'
import type { Module } from '@/model/records/module'
import { useGoBack } from '@/navigation/go-back'
import { useLeave } from '@/navigation/leave'
import { useStore } from '@/store/device-store'
import { AppText } from '@/ui/app-text'
import { DetailHeader } from '@/ui/detail-header'
import { Screen } from '@/ui/screen'
import { space, useTheme } from '@/ui/theme'
import { Administration, RemovedPending } from './administration'
import { removeKeypad } from './changes'
import { Codes } from './codes'
import { OwnersOnly } from './pieces'
import { SyncCard } from './sync-card'
import { type KnownKeypad, useKeypad } from './use-keypad'

/** One keypad of a hub: whether it works, and who has a code for it. */
export function KeypadPage() {
  const { id, keypad } = useLocalSearchParams<{ id: string; keypad: string }>()
  const { t } = useT()
  const hub = useStore(state => state.modules.find(module => module.id === id))
  if (hub?.myCanManageSettings) return <OfHub key={`${id} ${keypad}`} hub={hub} keypadId={Number(keypad)} />
  return <OwnersOnly hub={hub} title={t('keypad.generic')} subtitle={hub && moduleDisplayName(hub)} />
}

function OfHub({ hub, keypadId }: { hub: Module; keypadId: number }) {
  const { c } = useTheme()
  const { t } = useT()
  const goBack = useGoBack()
  const leave = useLeave()
  const page = useKeypad(hub.deviceId, keypadId)
  const sending = useBusy()
  const removal = useBusy()
  /** The keypad was removed, and its hub hasn't heard of that: the page stays, though the server knows no such keypad. */
  const [isPending, setPending] = useState(false)
  const { known, problem, reload } = page
  const isGone = problem === 'gone' && !removal.busy

  const remove = ({ keypad }: KnownKeypad) =>
    removal.run(async () => {
      const { showToast } = useStore.getState()
      const reach = await removeKeypad(hub, keypad).catch(failure => {
        showToast(apiErrorMessage(failure, t('keypad.err.save')))
        if (isUnclear(failure)) void page.reloadAfterChange()
      })
      setPending(reach === false)
      if (!reach) return undefined
      showToast(t(reach === 'online' ? 'keypad.removedOnline' : 'keypad.removed'))
      leave()
      return 'leaving'
    })
  return (
    // What is still to do begins at the page's top.
    <Screen key={String(isPending)}>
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
        <>
          <SyncCard hub={hub} page={page} known={known} sending={sending} />
          <Codes hub={hub} known={known} onChange={page.reloadAfterChange} />
          <Administration
            hub={hub}
            keypad={known.keypad}
            isSending={sending.busy}
            isLeaving={removal.busy}
            onUpdated={reload}
            onRemove={() => remove(known)}
          />
        </>
      ) : problem === 'gone' ? (
        <AppText color={c.textDim} center role="alert" style={styles.message}>
          {t('keypad.gone')}
        </AppText>
      ) : problem ? (
        <LoadFailed error={t('keypad.loadFailed')} onRetry={reload} />
      ) : (
        <ActivityIndicator color={c.accent} style={styles.message} />
      )}
    </Screen>
  )
}

const styles = StyleSheet.create({
  message: { marginTop: space.xxxl },
})
