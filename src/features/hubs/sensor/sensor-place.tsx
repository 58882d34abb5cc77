import { StyleSheet } from 'react-native'
import { Section } from '@/components/rows/section'
import { useT } from '@/i18n/lookup'
import { useBusy } from '@/lib/use-busy'
import type { SensorTarget } from '@/model/door-state/sensor-target'
import type { Module } from '@/model/records/module'
import { AppText } from '@/ui/app-text'
import { Button } from '@/ui/button'
import { GlassCard } from '@/ui/glass-card'
import { MirroredRow } from '@/ui/mirrored-row'
import { space, useTheme } from '@/ui/theme'
import { saveSensorTarget } from './save-target'
import { SensorTargetPicker } from './sensor-target-picker'

interface SensorPlaceProps {
  module: Module
  /** As picked, else as the server has it. */
  target: SensorTarget
  /** Picked, but not saved. */
  isChanged: boolean
  onEdit(target: SensorTarget | undefined): void
}

/** What the sensor watches, and the way to change that. */
export function SensorPlace({ module, target, isChanged, onEdit }: SensorPlaceProps) {
  const { c } = useTheme()
  const { t } = useT()
  const { busy, run } = useBusy()

  const save = () =>
    run(async () => {
      if (await saveSensorTarget(module.id, target)) onEdit(undefined)
    })

  return (
    <Section title={t('editDevice.sensorDoor.title')}>
      <GlassCard style={styles.card}>
        <SensorTargetPicker module={module} value={target} onChange={onEdit} disabled={busy} />
        {target.kind === 'door' && (
          <AppText variant="caption" color={c.textDim}>
            {t('sensor.doorHint')}
          </AppText>
        )}
      </GlassCard>
      {isChanged && (
        <MirroredRow style={styles.buttons}>
          <Button title={t('common.save')} loading={busy} onPress={save} lines={2} style={styles.button} />
          <Button
            title={t('common.cancel')}
            variant="secondary"
            disabled={busy}
            onPress={() => onEdit(undefined)}
            lines={2}
            style={styles.button}
          />
        </MirroredRow>
      )}
    </Section>
  )
}

const styles = StyleSheet.create({
  card: { gap: space.md, padding: space.lg },
  buttons: { gap: space.md, marginTop: space.sm },
  button: { flex: 1, minHeight: 46 },
})
