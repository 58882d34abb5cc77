import { useLocalSearchParams } from 'expo-router'
import { useEffect, useRef, useState } from 'react'
import { ActivityIndicator, StyleSheet, View } from 'react-native'
import { readInfo } from '@/ble/ble-link'
import { GoneFromDevice } from '@/components/gone'
import { NotePill } from '@/components/note-pill'
import { devicesAPI } from '@/core/api/api-client'
import type { RadioCode } from '@/core/api/hubs'
import { useAuthUser } from '@/core/session/auth-store'
import { useRowDir, useT } from '@/i18n/i18n'
import { newestOf } from '@/lib/newest'
import { useBusy } from '@/lib/use-busy'
import { type RadioCodeResult, type TransmitterButtonRow, transmitterButtons } from '@/model/doors/radio-form'
import { hubKey, type Module } from '@/model/records/module'
import { useOnArrival } from '@/navigation/arrival'
import { useGoBack } from '@/navigation/go-back'
import { facts } from '@/platform'
import { BLE_RF_BUTTON_MIN_FW, parseInfoRadioButtons, type RemoteAction } from '@/protocol/lock-protocol'
import { useStore } from '@/store/device-store'
import { DetailHeader, GlassCard, GlassScreen } from '@/ui/glass'
import { Icon } from '@/ui/icon'
import { WebNativeOnly } from '@/ui/native-only'
import { space, useTheme } from '@/ui/theme'
import { AppText } from '@/ui/ui'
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
  const [opened, setOpened] = useState<RemoteAction | null>()

  async function change(button: RemoteAction, edit?: RadioEdit): Promise<RadioCodeResult> {
    const installerToken = fresh()
    if (!installerToken) return 'needs-pin'
    const result = await useStore.getState().setLockRadioCode(module.id, { button, ...edit, installerToken })
    if (result === 'needs-pin' || result === 'pin-expired') drop()
    if (result === 'sent') noteSaved(button, edit)
    if (['sent', 'lock-only', 'pin-expired'].includes(result)) noteSends(button, edit !== undefined)
    // Also after a failure: perhaps only the hub's answer was lost.
    void readHub()
    return result
  }

  const rows = useCards(transmitterButtons(module.endpoints, saved, sends.mask))
  const open = opened === undefined ? rows[0]?.action : opened
  // The cards keep their place whatever comes and goes around them, and with it what was typed.
  return (
    <>
      {token && <NotePill icon="lock-open-outline" text={t('transmitter.unlocked')} />}
      <View style={[styles.cards, !token && styles.locked]} aria-hidden={!token}>
        {rows.map(({ action, door }) => (
          <TransmitterCard
            key={action}
            action={action}
            door={door}
            sendsCode={sends.of(action)}
            saved={saved[action]}
            open={open === action}
            busy={busy}
            run={run}
            onToggle={() => setOpened(open === action ? null : action)}
            onChange={edit => change(action, edit)}
            onCaptureOver={() => void (sends.isTold || readHub())}
          />
        ))}
      </View>
      <InstallerPinSheet visible={token === null} accountId={accountId} onUnlocked={keep} onClose={onLeave} />
    </>
  )
}

type SavedCodes = Partial<Record<number, RadioCode>>

/** What the server keeps for the next phone. */
function useSavedCodes({ deviceId }: Module, token: string | undefined) {
  const [saved, setSaved] = useState<SavedCodes>({})
  const [begin] = useState(newestOf)
  useEffect(() => {
    if (!token) return
    const isNewest = begin()
    devicesAPI.radioCodes(deviceId).then(
      ({ data }) => {
        if (isNewest()) setSaved(Object.fromEntries((data.codes ?? []).map(code => [code.button, code])))
      },
      () => {},
    )
  }, [deviceId, token, begin])

  function noteSaved(button: RemoteAction, edit?: RadioEdit) {
    // An answer that is on its way may lack the change.
    begin()
    setSaved(({ [button]: _before, ...others }) =>
      edit ? { ...others, [button]: { button, ...edit, updated_at: new Date().toISOString() } } : others,
    )
  }
  return { saved, noteSaved }
}

/** Which buttons send a code: what the hub said last, and what this page has changed since. */
function useButtonStates(module: Module) {
  const hub = hubKey(module)
  const told = useStore(({ deviceInfoRaw }) => deviceInfoRaw[hub])
  const [changed, setChanged] = useState<{ since?: string; on: Partial<Record<number, boolean>> }>({ on: {} })
  const mask = told === undefined ? undefined : parseInfoRadioButtons(told)
  const own = changed.since === told ? changed.on : {}
  return {
    sends: {
      isTold: told !== undefined,
      mask: mask ?? 0,
      /** Undefined until the hub has told. */
      of: (button: RemoteAction) =>
        own[button] ?? (mask === undefined ? undefined : (mask & (1 << (button - 1))) !== 0),
    },
    noteSends(button: RemoteAction, on: boolean) {
      const since = useStore.getState().deviceInfoRaw[hub]
      setChanged(before => ({ since, on: { ...(before.since === since && before.on), [button]: on } }))
    },
  }
}

/** A card that was shown stays until the page closes: it may have something to say. */
function useCards(rows: TransmitterButtonRow[]) {
  const [shown, setShown] = useState<RemoteAction[]>([])
  const fresh = rows.map(({ action }) => action).filter(action => !shown.includes(action))
  if (fresh.length > 0) setShown([...shown, ...fresh])
  const gone = shown.filter(action => !rows.some(row => row.action === action))
  return [...rows, ...gone.map(action => ({ action, door: undefined }))].sort((a, b) => a.action - b.action)
}

const styles = StyleSheet.create({
  note: { alignItems: 'center', gap: space.md, padding: space.lg },
  cards: { gap: space.md },
  locked: { opacity: 0.5, pointerEvents: 'none' },
})
