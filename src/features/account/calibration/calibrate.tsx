import { useIsFocused, useLocalSearchParams } from 'expo-router'
import { useEffect, useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { HubToCome } from '@/components/load/hub-to-come'
import { useAwaitsLoad } from '@/components/load/use-awaits-load'
import { SectionNote } from '@/components/rows/section'
import { useDoorsAtRest } from '@/components/use-doors-at-rest'
import { inDigits } from '@/i18n/digits'
import { useT } from '@/i18n/lookup'
import { clamp } from '@/lib/clamp'
import { moduleDisplayName } from '@/model/records/endpoint-labels'
import type { Module } from '@/model/records/module'
import { useGoBack } from '@/navigation/go-back'
import { useLeave } from '@/navigation/leave'
import { facts } from '@/platform'
import { useSettings } from '@/settings/settings-store'
import { useStore } from '@/store/device-store'
import { AppText } from '@/ui/app-text'
import { Button } from '@/ui/button'
import { DetailHeader } from '@/ui/detail-header'
import { GlassCard } from '@/ui/glass-card'
import { GlassScreen } from '@/ui/glass-screen'
import { WebNativeOnly } from '@/ui/native-only'
import { TapShield } from '@/ui/settled'
import { space, useTheme } from '@/ui/theme'
import { averageOf, type Measurement, measure, NOT_MEASURED, thresholdFor } from './measure'

export const Calibrate = () => (facts.IS_WEB ? <WebNativeOnly /> : <CalibrateScreen />)

/** Measures from where on a hub opens by itself: where its owner stands now. */
function CalibrateScreen() {
  const { c } = useTheme()
  const { t } = useT()
  const { id } = useLocalSearchParams<{ id?: string }>()
  const goBack = useGoBack()
  const leave = useLeave()
  useDoorsAtRest()
  const wanted = useStore(
    ({ modules }) =>
      modules.find(module => module.id === id) ?? modules.find(({ bleEnabled }) => bleEnabled) ?? modules[0],
  )
  /** From "Start" to "Save": a load may bring another first hub meanwhile. */
  const [measured, setMeasured] = useState<Module>()
  const { readings, isSilent } = useMeasurement(measured)
  const average = averageOf(readings)
  const hub = measured ?? wanted
  const isAwaited = useAwaitsLoad()

  function start() {
    if (wanted?.bleEnabled) setMeasured(wanted)
    else useStore.getState().showToast(t('cal.noLocks'))
  }
  function save() {
    if (!measured || average === undefined) return
    useSettings.getState().setModuleRssiThreshold(measured.id, thresholdFor(average))
    useStore.getState().showToast(t('cal.saved'))
    leave()
  }

  if (!hub && isAwaited) return <HubToCome />
  return (
    <GlassScreen contentStyle={styles.page}>
      <DetailHeader title={t('cal.title')} subtitle={hub && moduleDisplayName(hub)} onBack={goBack} />
      <SectionNote variant="body">{t('cal.instructions')}</SectionNote>
      <SectionNote color={c.textFaint}>{t('cal.perDevice')}</SectionNote>
      <GlassCard style={styles.card}>
        <Signal rssi={readings.at(-1)} />
        {average !== undefined && (
          <AppText variant="caption" color={c.textDim}>
            {t('cal.average')}
          </AppText>
        )}
        {isSilent && (
          <AppText variant="caption" color={c.warmInk} center role="status">
            {t('cal.noSignal')}
          </AppText>
        )}
      </GlassCard>
      <View style={styles.space} />
      {measured ? (
        <View style={styles.buttons}>
          <Button title={t('cal.save')} fullWidth disabled={average === undefined} onPress={save} />
          <Button title={t('common.cancel')} variant="ghost" onPress={() => setMeasured(undefined)} />
          <TapShield />
        </View>
      ) : (
        <Button title={t('cal.start')} fullWidth onPress={start} />
      )}
    </GlassScreen>
  )
}

/** What was measured last; the next measurement begins anew. */
function useMeasurement(hub: Module | undefined): Measurement {
  const isFocused = useIsFocused()
  const [measurement, setMeasurement] = useState(NOT_MEASURED)
  useEffect(() => {
    if (!hub || !isFocused) return
    setMeasurement(NOT_MEASURED)
    return measure(hub, setMeasurement)
  }, [hub, isFocused])
  return measurement
}

const BARS = [14, 20.5, 27, 33.5, 40]
const WEAKEST = -95
const RANGE_DB = 55

function Signal({ rssi }: { rssi: number | undefined }) {
  const { dark, c, g } = useTheme()
  const rest = dark ? g.btn : c.borderStrong
  const { lang } = useT()
  const lit = rssi === undefined ? 0 : Math.round(BARS.length * clamp((rssi - WEAKEST) / RANGE_DB, 0, 1))
  return (
    <>
      <View style={styles.bars} aria-hidden>
        {BARS.map((height, at) => (
          <View key={height} style={[styles.bar, { height, backgroundColor: at < lit ? c.accent : rest }]} />
        ))}
      </View>
      <AppText
        variant="hero"
        weight="bold"
        color={rssi === undefined ? c.textFaint : c.text}
        style={styles.ltr}
      >
        {rssi === undefined ? '—' : `${inDigits(String(rssi), lang)} dBm`}
      </AppText>
    </>
  )
}

const styles = StyleSheet.create({
  page: { flexGrow: 1, gap: space.md },
  card: { alignItems: 'center', gap: space.md, padding: space.xl },
  space: { flexGrow: 1 },
  buttons: { gap: space.sm },
  bars: { flexDirection: 'row', alignItems: 'flex-end', gap: 6 },
  bar: { width: 7, borderRadius: 3.5 },
  ltr: { writingDirection: 'ltr' },
})
