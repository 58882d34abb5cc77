import { useEffect, useState } from 'react'
import { StyleSheet } from 'react-native'
import { useShallow } from 'zustand/react/shallow'
import { inDigits } from '@/i18n/digits'
import { useT } from '@/i18n/lookup'
import { hubKeyOf } from '@/model/records/module'
import { PRE_WRITE_TIMEOUT_MS } from '@/protocol/actuator-guard'
import { BLE_CMD_PAIR_SENSOR, BLE_CMD_UNPAIR_SENSOR, buildBleCmd } from '@/protocol/commands'
import {
  BLE_RESULT_SENSOR_RADIO_REBOOT,
  BLE_RESULT_SENSOR_SEARCHING,
  BLE_RESULT_UNPAIR_PENDING,
  RESULT_ACCEPTED,
  type VerdictCode,
} from '@/protocol/verdicts'
import { useSettings } from '@/settings/settings-store'
import { useStore } from '@/store/device-store'
import { AppText } from '@/ui/app-text'
import { Button } from '@/ui/button'
import { Card } from '@/ui/list'
import { space, useTheme } from '@/ui/theme'
import {
  logSwing,
  type PairHold,
  pairHoldAfter,
  pairHoldLeftMs,
  type SwingEntry,
  sensorWorks,
} from './sensor-test'
import type { BoardTest } from './use-board-test'

/** Answers of a sound board, not failures. */
const SENSOR_SOFT_CODES: VerdictCode[] = [
  BLE_RESULT_SENSOR_SEARCHING,
  BLE_RESULT_SENSOR_RADIO_REBOOT,
  BLE_RESULT_UNPAIR_PENDING,
]
const SWINGS_SHOWN = 8

/** A sensor is paired with the board, moved, and let go again. */
export function useSensorTest(board: string, { busy, send }: BoardTest) {
  const { t } = useT()
  const door = useStore(
    useShallow(({ deviceDoor }) => {
      const { live, paired = false, releasing = false, open } = deviceDoor[hubKeyOf(board)] ?? {}
      return { live: live === true, paired, releasing, open }
    }),
  )
  const [swings, setSwings] = useState<SwingEntry[]>([])
  const { live, paired, open } = door
  useEffect(() => {
    if (live && paired && typeof open === 'boolean') setSwings(log => logSwing(log, open, Date.now()))
  }, [live, paired, open])

  const [hold, setHold] = useState<PairHold | undefined>(() => {
    const at = useSettings.getState().benchOpen[board]?.pairAt
    return at !== undefined && pairHoldLeftMs(at, Date.now()) > 0 ? { at } : undefined
  })
  useEffect(() => {
    if (!hold) return
    const timer = setTimeout(() => setHold(undefined), pairHoldLeftMs(hold.at, Date.now()))
    return () => clearTimeout(timer)
  }, [hold])
  function keepHold(next: PairHold | undefined) {
    setHold(next)
    useSettings.getState().setBenchPairAt(board, next?.at ?? null)
  }

  async function pair() {
    if (busy) return
    setSwings([])
    const before = hold
    // Until the board has answered, the command may reach it.
    setHold({ at: useSettings.getState().markBenchPair(board, PRE_WRITE_TIMEOUT_MS) })
    const code = await send({
      label: t('bench.sensorPair'),
      cmd: buildBleCmd(BLE_CMD_PAIR_SENSOR),
      softCodes: SENSOR_SOFT_CODES,
    })
    keepHold(pairHoldAfter(before, code, Date.now()))
  }
  async function release() {
    const code = await send({
      label: t('bench.sensorRelease'),
      cmd: buildBleCmd(BLE_CMD_UNPAIR_SENSOR),
      softCodes: SENSOR_SOFT_CODES,
    })
    if (code === RESULT_ACCEPTED || code === BLE_RESULT_UNPAIR_PENDING) keepHold(undefined)
  }

  return {
    door,
    swings,
    pair,
    release,
    restarts: hold?.code === BLE_RESULT_SENSOR_RADIO_REBOOT,
    /** A sensor would stay with the board when the tester's key is taken away. */
    belongsToBoard: paired || door.releasing,
    /** The board may be looking for a sensor. */
    isAwaited: hold !== undefined,
  }
}

interface SensorCardProps {
  sensor: ReturnType<typeof useSensorTest>
  busy: boolean
}

export function SensorCard({ sensor, busy }: SensorCardProps) {
  const { c } = useTheme()
  const { t, lang } = useT()
  const { door, swings, restarts, belongsToBoard, pair, release } = sensor
  const nameOf = (open: boolean) => t(open ? 'bench.sensorOpen' : 'bench.sensorClosed')
  const works = door.paired && !door.releasing && sensorWorks(swings)
  const status = door.releasing
    ? 'bench.sensorReleasing'
    : door.paired
      ? works
        ? 'bench.sensorOk'
        : 'bench.sensorMove'
      : restarts
        ? 'addSensor.waitRadio'
        : 'bench.sensorIdle'
  const log = swings
    .slice(-SWINGS_SHOWN)
    .map(({ open }) => nameOf(open))
    .join(' → ')
  return (
    <Card style={styles.card}>
      <AppText weight="bold">{t('bench.sensor')}</AppText>
      <AppText
        variant="label"
        role="status"
        weight={works ? 'semi' : 'regular'}
        color={works ? c.accent : c.textDim}
      >
        {t(status)}
      </AppText>
      {door.paired && (
        <AppText variant="label" color={door.open == null ? c.textDim : c.text}>
          {`${t('bench.sensorNow')}: ${door.open == null ? t('bench.sensorNoReading') : nameOf(door.open)}`}
        </AppText>
      )}
      {swings.length > 0 && (
        <AppText variant="caption" color={c.textDim}>
          {`${log} · ×${inDigits(String(swings.length), lang)}`}
        </AppText>
      )}
      <Button
        variant="secondary"
        title={t(belongsToBoard ? 'bench.sensorRelease' : 'bench.sensorPair')}
        disabled={busy || door.releasing}
        onPress={belongsToBoard ? release : pair}
      />
    </Card>
  )
}

const styles = StyleSheet.create({ card: { gap: space.md } })
