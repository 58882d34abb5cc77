import { useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { ChipRow } from '@/components/form/chip-row'
import { ErrorText } from '@/components/form/error-text'
import { DurationChips } from '@/components/output-timing/duration-chips'
import { PairingPanel } from '@/components/output-timing/pairing-panel'
import { inDigits } from '@/i18n/digits'
import { ltrIsolate } from '@/i18n/direction'
import { useT } from '@/i18n/lookup'
import { type Burst, busyMs } from '@/model/doors/bursts'
import { remoteLetter } from '@/model/doors/door-channel'
import { hubKeyOf } from '@/model/records/module'
import { usePageBackPress } from '@/navigation/back-press'
import {
  ACTION_UNSUPPORTED,
  buildBleCmd,
  MAIN_RELAY_ACTION,
  MAX_PULSE_MS,
  RELAY_MIN_PULSE_MS,
  type RemoteAction,
} from '@/protocol/commands'
import { BLE_BURST_MIN_FW } from '@/protocol/firmware'
import { parseInfoFwVersion } from '@/protocol/info-text'
import { RESULT_ACCEPTED } from '@/protocol/verdicts'
import { useStore } from '@/store/device-store'
import { AppText } from '@/ui/app-text'
import { Button } from '@/ui/button'
import { Chip } from '@/ui/chip'
import { DetailHeader } from '@/ui/detail-header'
import { GlassScreen } from '@/ui/glass-screen'
import { Card } from '@/ui/list'
import { space, useTheme } from '@/ui/theme'
import type { Board } from './board'
import { Readout } from './readout'
import { SensorCard, useSensorTest } from './sensor-card'
import { type BoardTest, useBoardTest } from './use-board-test'

const BUTTONS: RemoteAction[] = [1, 2, 3, 4]
const PULSES_MS = [500, 1000, 1500, 2000, 3000, 5000]
const PRESS_MS = 500

interface BoardViewProps {
  board: Board
  /** Why the board may lack the tester's key. */
  problem?: string
  onLeave(): void
}

/** Tries all that a board can do, and leaves it as it came from the factory. */
export function BoardView({ board, problem, onLeave }: BoardViewProps) {
  const { c } = useTheme()
  const { t } = useT()
  const test = useBoardTest(board, problem)
  const { busy, error, result, send } = test
  const sensor = useSensorTest(board.id, test)
  const info = useStore(state => state.deviceInfoRaw[hubKeyOf(board.id)])
  usePageBackPress(true, onLeave)

  async function release() {
    if (!(await test.release())) return
    useStore.getState().showToast(t('bench.released'))
    onLeave()
  }

  return (
    <GlassScreen contentStyle={styles.page}>
      <DetailHeader title={ltrIsolate(board.id)} subtitle={t('bench.title')} onBack={onLeave} />
      <Readout info={info} />
      {result && (
        <AppText weight="semi" role="status" color={result.code === RESULT_ACCEPTED ? c.accent : c.warmInk}>
          {`${result.label} — ${t('bench.result', { code: result.code, ms: result.ms })}`}
        </AppText>
      )}
      {error && <ErrorText text={error} />}
      <Outputs test={test} firmware={parseInfoFwVersion(info ?? '')} />
      <SensorCard sensor={sensor} busy={busy} />
      <View style={styles.check}>
        <Button
          variant="secondary"
          title={t('bench.negative')}
          disabled={busy}
          onPress={() => send({ label: t('bench.negative'), cmd: buildBleCmd(ACTION_UNSUPPORTED) })}
        />
        <AppText variant="caption" color={c.textDim}>
          {t('bench.negativeHint')}
        </AppText>
      </View>
      {sensor.belongsToBoard && (
        <AppText variant="label" color={c.warmInk}>
          {t('bench.sensorFirst')}
        </AppText>
      )}
      <Button
        variant="danger"
        title={t('bench.release')}
        loading={busy}
        disabled={sensor.belongsToBoard || sensor.isAwaited}
        onPress={release}
      />
    </GlassScreen>
  )
}

/** The relay, the remote buttons, and the bursts that receivers learn. */
function Outputs({ test: { busy, send }, firmware }: { test: BoardTest; firmware: number }) {
  const { t, lang } = useT()
  const [pulseMs, setPulseMs] = useState(1000)
  const burstSupported = firmware >= BLE_BURST_MIN_FW

  const pressRelay = () =>
    send({
      label: t('bench.relay'),
      cmd: buildBleCmd(MAIN_RELAY_ACTION, pulseMs),
      busyMs: busyMs({ pulseMs, repeat: 1, gapMs: 0 }),
    })
  const press = (button: RemoteAction) =>
    send({
      label: t('bench.button', { x: remoteLetter(button) }),
      cmd: buildBleCmd(button, PRESS_MS),
    })
  const pair = (button: RemoteAction, burst: Burst) =>
    send({
      label: `${t('bench.pair')} ${remoteLetter(button)}`,
      cmd: buildBleCmd(button, burst.pulseMs, 0, 0, burstSupported ? burst.repeat : 1, burst.gapMs),
      busyMs: busyMs(burst),
    })
  return (
    <>
      <Card style={styles.card}>
        <ChipRow label={t('bench.pulse')}>
          <DurationChips
            label={t('bench.pulse')}
            value={pulseMs}
            presets={PULSES_MS}
            fmt={ms => inDigits(String(ms), lang)}
            onChange={setPulseMs}
            min={RELAY_MIN_PULSE_MS}
            max={MAX_PULSE_MS}
            unit={t('unit.ms')}
          />
        </ChipRow>
        <Button title={t('bench.relay')} disabled={busy} onPress={pressRelay} />
      </Card>
      <Card>
        <ChipRow label={t('bench.press')}>
          {BUTTONS.map(button => (
            <Chip
              key={button}
              label={remoteLetter(button)}
              accessibilityLabel={t('bench.button', { x: remoteLetter(button) })}
              disabled={busy}
              onPress={() => press(button)}
            />
          ))}
        </ChipRow>
      </Card>
      {BUTTONS.map(button => (
        <Card key={button} style={styles.card}>
          <AppText weight="bold">{`${t('bench.pair')} — ${remoteLetter(button)}`}</AppText>
          <PairingPanel
            action={button}
            burstSupported={burstSupported}
            disabled={busy}
            onTest={burst => pair(button, burst)}
          />
        </Card>
      ))}
    </>
  )
}

const styles = StyleSheet.create({
  page: { gap: space.lg },
  card: { gap: space.md },
  check: { gap: space.sm },
})
