import { useEffect, useState } from 'react'
import { getSensorFirmwareLatest } from '@/core/api/api-client'
import { useT } from '@/i18n/i18n'
import { sensorFwOf, sensorUpdateOffered } from '@/model/door-state/sensor-firmware'
import { hubKey, type Module } from '@/model/records/module'
import { useStore } from '@/store/device-store'
import { Icon } from '@/ui/icon'
import { useTheme } from '@/ui/theme'
import { AppText, Button } from '@/ui/ui'

/** From this version on a hub passes on which firmware its sensor has. */
const TELLS_FIRMWARE = 28

/** Which firmware the sensor has. */
export function SensorVersion({ module }: { module: Module }) {
  const { c } = useTheme()
  const { t, isRTL } = useT()
  const version = useSensorFw(module)
  const tells = useStore(({ deviceFw }) => (deviceFw[hubKey(module)] ?? 0) >= TELLS_FIRMWARE)
  return (
    <>
      <AppText variant="caption" color={c.textDim}>
        {version === undefined
          ? t('sensor.fw.unknown')
          : // Beside Persian digits a "v" reads as a seven.
            t('sensor.fw', { v: isRTL ? version : `v${version}` })}
      </AppText>
      {version === undefined && tells && (
        <AppText variant="caption" color={c.textDim}>
          {t('sensor.fw.unknownHint')}
        </AppText>
      )}
    </>
  )
}

const useSensorFw = (module: Module) =>
  useStore(({ deviceDoor, sensorFwInstalled }) =>
    sensorFwOf(module, deviceDoor[hubKey(module)], sensorFwInstalled[hubKey(module)]),
  )

/** Brings the sensor its newest firmware through the hub, and says how far that is. */
export function SensorUpdate({ module, disabled }: { module: Module; disabled: boolean }) {
  const { c } = useTheme()
  const { t } = useT()
  const latest = useLatest()
  const version = useSensorFw(module)
  const running = useStore(({ sensorOta }) => sensorOta)
  const isMine = running?.hub === hubKey(module)
  const isUpToDate = latest !== undefined && version !== undefined && !sensorUpdateOffered(latest, version)

  const title = () => {
    if (!running || !isMine)
      return isUpToDate ? t('door.updateUpToDate', { v: String(version) }) : t('editDevice.sensorUpdate')
    if (running.phase === 'waking') return t('door.updateWake')
    if (running.phase !== 'sending') return t('door.updateFinalizing')
    const pct = Math.floor((100 * running.sent) / Math.max(1, running.total))
    return t('door.updateSending', { pct })
  }
  return (
    <Button
      title={title()}
      variant="secondary"
      lines={3}
      icon={isUpToDate ? undefined : <Icon name="cloud-download-outline" size={18} color={c.text} />}
      disabled={disabled || running !== null || isUpToDate}
      onPress={() => void useStore.getState().updateDoorSensor(module.id)}
      style={{ height: 'auto', minHeight: 46 }}
    />
  )
}

/** The newest firmware for door sensors, asked for once a visit. */
function useLatest(): number | undefined {
  const [latest, setLatest] = useState<number>()
  useEffect(() => {
    if (latest === undefined)
      getSensorFirmwareLatest().then(
        ({ version }) => setLatest(version),
        () => {},
      )
  }, [latest])
  return latest
}
