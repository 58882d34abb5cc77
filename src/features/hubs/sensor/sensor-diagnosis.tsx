import { StyleSheet, View } from 'react-native'
import { useRowDir } from '@/i18n/direction'
import { useT } from '@/i18n/lookup'
import type { Module } from '@/model/records/module'
import { facts } from '@/platform'
import { AppText } from '@/ui/app-text'
import { Button } from '@/ui/button'
import { GlassCard } from '@/ui/glass-card'
import { Icon } from '@/ui/icon'
import { MirroredRow } from '@/ui/mirrored-row'
import { space, useTheme } from '@/ui/theme'
import { TestStatus, useLiveTest } from './live-test'

const CHECKS = [1, 2, 3, 4, 5, 6]

interface SensorDiagnosisProps {
  module: Module
  /** The sensor hasn't been heard for hours. */
  isSilent: boolean
  /** The hub is busy with its sensor. */
  disabled: boolean
}

/** What to look at when a sensor is silent, and a test that tells whether it helped. */
export function SensorDiagnosis({ module, isSilent, disabled }: SensorDiagnosisProps) {
  const { c } = useTheme()
  const { t } = useT()
  const flexDirection = useRowDir()
  const { state, start } = useLiveTest(module)
  if (!isSilent && state === 'idle') return null
  return (
    <GlassCard style={styles.card}>
      {isSilent && (
        <>
          <View style={[styles.title, { flexDirection }]}>
            <Icon name="warning-outline" size={22} color={c.warm} />
            <AppText weight="bold" role="heading" style={styles.text}>
              {t('sensor.silent.title')}
            </AppText>
          </View>
          {CHECKS.map(check => (
            <MirroredRow key={check} style={styles.check}>
              <AppText variant="label" color={c.textDim} aria-hidden>
                •
              </AppText>
              <AppText variant="label" style={styles.text}>
                {t(`sensor.diag.${check}`)}
              </AppText>
            </MirroredRow>
          ))}
        </>
      )}
      <TestStatus state={state} />
      {isSilent && state !== 'answered' && !facts.IS_WEB && (
        <Button
          title={t('sensor.test')}
          variant="secondary"
          loading={state === 'running'}
          disabled={disabled}
          onPress={start}
        />
      )}
    </GlassCard>
  )
}

const styles = StyleSheet.create({
  card: { gap: space.md, padding: space.lg },
  title: { alignItems: 'center', gap: space.sm },
  check: { gap: space.sm },
  text: { flex: 1 },
})
