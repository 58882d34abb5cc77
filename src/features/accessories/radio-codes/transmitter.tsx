import { useLocalSearchParams } from 'expo-router'
import { useRef, useState } from 'react'
import { ActivityIndicator, StyleSheet, View } from 'react-native'
import { readInfo } from '@/ble/warm/warm-up'
import { GoneFromDevice } from '@/components/gone'
import { NotePill } from '@/components/note-pill'
import { useDoorsAtRest } from '@/components/use-doors-at-rest'
import { useAuthUser } from '@/core/session/auth-store'
import { useRowDir } from '@/i18n/direction'
import { useT } from '@/i18n/lookup'
import { useBusy } from '@/lib/use-busy'
import { hasHubChanged, type RadioCodeResult, transmitterButtons } from '@/model/doors/radio-form'
import { hubKey, type Module } from '@/model/records/module'
import { useOnArrival } from '@/navigation/arrival'
import { useGoBack } from '@/navigation/go-back'
import { facts } from '@/platform'
import type { RemoteAction } from '@/protocol/commands'
import { BLE_RF_BUTTON_MIN_FW } from '@/protocol/firmware'
import { useStore } from '@/store/device-store'
import { AppText } from '@/ui/app-text'
import { DetailHeader } from '@/ui/detail-header'
import { GlassCard } from '@/ui/glass-card'
import { GlassScreen } from '@/ui/glass-screen'
import { Icon } from '@/ui/icon'
import { WebNativeOnly } from '@/ui/native-only'
import { space, useTheme } from '@/ui/theme'
import { useButtonStates, useCards, useSavedCodes } from './buttons'
import { CodeCapture } from './capture'
import { useInstallerToken } from './installer-token'
import { InstallerPinSheet } from './pin-sheet'
import { type RadioEdit, TransmitterCard } from './transmitter-card'

/** The radio codes that a hub sends to gates, for installers. */
export function Transmitter() {
  const { id = '' } = useLocalSearchParams<{ id?: string }>()
  const module = useStore(({ modules }) => modules.find(candidate => candidate.id === id))
  if (facts.IS_WEB) return <WebNativeOnly />
  if (!module?.bleEnabled || module.myRole !== 'owner') return <GoneFromDevice />
  return <TransmitterScreen module={module} />
}

function TransmitterScreen({ module }: { module: Module }) {
  const goBack = useGoBack()
  const { t } = useT()
  const hub = hubKey(module)
  const firmware = useStore(({ deviceFw }) => deviceFw[hub])
  const { isReading, readHub } = useHubText(module)
  // An installer may have a hand at the gate's motor.
  useDoorsAtRest()
  return (
    <GlassScreen contentStyle={{ gap: space.md }}>
      <DetailHeader
        title={t('transmitter.title')}
        titleLines={2}
        subtitle={t('transmitter.subtitle')}
        onBack={goBack}
      />
      {firmware !== undefined && firmware >= BLE_RF_BUTTON_MIN_FW ? (
        <RadioCodes module={module} readHub={readHub} onLeave={goBack} />
      ) : firmware === undefined && isReading ? (
        <ActivityIndicator style={{ margin: space.xl }} />
      ) : (
        <OldFirmware />
      )}
    </GlassScreen>
  )
}

/** Has the hub tell what its buttons send: the phone remembers that only until the app ends. */
function useHubText({ canonicalId }: Module) {
  const [isReading, setReading] = useState(true)
  const isRunning = useRef(false)
  async function readHub() {
    if (isRunning.current) return
    isRunning.current = true
    await readInfo(canonicalId, { insists: true })
    isRunning.current = false
    setReading(false)
  }
  useOnArrival(() => void readHub())
  return { isReading, readHub }
}

function OldFirmware() {
  const { c } = useTheme()
  const { t } = useT()
  return (
    <GlassCard style={[styles.note, { flexDirection: useRowDir() }]}>
      <Icon name="information-circle-outline" size={22} color={c.accent} />
      <AppText style={{ flex: 1 }}>{t('transmitter.lowFw')}</AppText>
    </GlassCard>
  )
}

interface RadioCodesProps {
  module: Module
  readHub(): Promise<void>
  onLeave(): void
}

function RadioCodes({ module, readHub, onLeave }: RadioCodesProps) {
  const { t } = useT()
  const accountId = useAuthUser()?.id ?? -1
  const { token, fresh, keep, drop } = useInstallerToken(accountId)
  const { saved, noteSaved } = useSavedCodes(module, token?.token)
  const { sends, noteSends } = useButtonStates(module)
  const { busy, run } = useBusy()
  // One for all: before a change the tool's link ends, whichever card it was for.
  const [capture] = useState(() => new CodeCapture())

  async function change(button: RemoteAction, edit?: RadioEdit): Promise<RadioCodeResult> {
    const installerToken = fresh()
    if (!installerToken) return 'needs-pin'
    const result = await useStore.getState().setLockRadioCode(module.id, { button, ...edit, installerToken })
    if (result === 'needs-pin' || result === 'pin-expired') drop()
    if (result === 'sent') noteSaved(button, edit)
    if (hasHubChanged(result)) noteSends(button, edit !== undefined)
    // Also after a failure: perhaps only the hub's answer was lost.
    void readHub()
    return result
  }

  const { cards, open, toggle } = useCards(transmitterButtons(module.endpoints, saved, sends.mask))
  // The cards keep their place whatever comes and goes around them, and with it what was typed.
  return (
    <>
      {token && <NotePill icon="lock-open-outline" text={t('transmitter.unlocked')} />}
      <View style={[styles.cards, !token && styles.locked]} aria-hidden={!token}>
        {cards.map(({ action, door }) => (
          <TransmitterCard
            key={action}
            capture={capture}
            action={action}
            door={door}
            sendsCode={sends.of(action)}
            saved={saved[action]}
            open={open === action}
            busy={busy}
            run={run}
            onToggle={() => toggle(action)}
            onChange={edit => change(action, edit)}
            onCaptureOver={() => void (sends.isTold || readHub())}
          />
        ))}
      </View>
      <InstallerPinSheet visible={token === null} accountId={accountId} onUnlocked={keep} onClose={onLeave} />
    </>
  )
}

const styles = StyleSheet.create({
  note: { alignItems: 'center', gap: space.md, padding: space.lg },
  cards: { gap: space.md },
  locked: { opacity: 0.5, pointerEvents: 'none' },
})
