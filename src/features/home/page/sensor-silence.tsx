import { useRouter } from 'expo-router'
import { useEffect, useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { type SilentSensor, useSilentSensors, watchedDoorLabel } from '@/components/silent-sensors'
import { requiresNativeAppUpdate } from '@/core/update-policy/native-update'
import { useChevrons, useRowDir } from '@/i18n/direction'
import { useT } from '@/i18n/lookup'
import { silenceNeedsAsk } from '@/model/door-state/sensor-health'
import { hubKey, type Module } from '@/model/records/module'
import { facts } from '@/platform'
import { useSettings } from '@/settings/settings-store'
import { AppText } from '@/ui/app-text'
import { GlassCard } from '@/ui/glass-card'
import { Icon } from '@/ui/icon'
import { PressableScale } from '@/ui/pressable-scale'
import { radius, space, useTheme } from '@/ui/theme'
import { Suggestion } from './suggestion'

const SENSOR_PAGE = '/(app)/sensor'

/** Says which doors may stand otherwise than they are shown. */
export function SensorSilenceBanner({ modules }: { modules: Module[] }) {
  return useSilentSensors(modules).map(({ module }) => <SilentCard key={module.id} module={module} />)
}

function SilentCard({ module }: { module: Module }) {
  const { c } = useTheme()
  const { t } = useT()
  const router = useRouter()
  const flexDirection = useRowDir()
  const { forward } = useChevrons()
  const manages = module.myCanManageSettings
  const door = watchedDoorLabel(module)
  const card = (
    <GlassCard radius={radius.card} style={[styles.card, { flexDirection }]}>
      <Icon name="warning" size={22} color={c.warm} />
      <View style={styles.texts}>
        <AppText variant="label" weight="semi">
          {t(manages ? 'sensor.silent.banner' : 'sensor.silent.bannerMember')}
        </AppText>
        {door !== undefined && (
          <AppText variant="caption" color={c.textDim}>
            {door}
          </AppText>
        )}
      </View>
      {manages && <Icon name={forward} size={18} color={c.textFaint} />}
    </GlassCard>
  )
  if (!manages) return card
  return (
    <PressableScale
      role="button"
      onPress={() => router.push({ pathname: SENSOR_PAGE, params: { id: module.id } })}
    >
      {card}
    </PressableScale>
  )
}

/** Long enough for Home to be there first. */
const SETTLE_MS = 1500

interface SensorSilenceModalProps {
  modules: Module[]
  /** Another prompt is open. */
  paused: boolean
}

/** Asks those who can mend it to look after a silent sensor, once for each silence. */
export function SensorSilenceModal({ modules, paused }: SensorSilenceModalProps) {
  const silent = useSilentSensors(modules)
  const acknowledged = useSettings(settings => settings.sensorSilenceAck)
  const policy = useSettings(settings => settings.lastPolicy)
  const [isSettled, setSettled] = useState(false)
  useEffect(() => {
    const timer = setTimeout(setSettled, SETTLE_MS, true)
    return () => clearTimeout(timer)
  }, [])

  const next = silent.find(
    ({ module, health: { lastHeardAt } }) =>
      module.myCanManageSettings &&
      lastHeardAt !== undefined &&
      silenceNeedsAsk(lastHeardAt, acknowledged[hubKey(module)]),
  )
  const isFree = isSettled && !paused && !requiresNativeAppUpdate(facts.platform, facts.buildNumber, policy)
  return next && isFree ? <Question {...next} /> : null
}

function Question({ module, health: { lastHeardAt = 0 } }: SilentSensor) {
  const { t } = useT()
  const router = useRouter()
  const acknowledge = () => useSettings.getState().ackSensorSilence(hubKey(module), lastHeardAt)
  return (
    <Suggestion
      title={t('sensor.silent.title')}
      body={t('sensor.silent.body', { door: watchedDoorLabel(module) ?? module.name })}
      action={t('sensor.silent.check')}
      onAccept={() => {
        acknowledge()
        router.push({ pathname: SENSOR_PAGE, params: { id: module.id } })
      }}
      onLater={acknowledge}
    />
  )
}

const styles = StyleSheet.create({
  card: { alignItems: 'center', gap: space.md, padding: space.lg },
  texts: { flex: 1, minWidth: 0, gap: 2 },
})
