import { StyleSheet } from 'react-native'
import { NumberedSteps } from '@/components/numbered-steps'
import { useT } from '@/i18n/lookup'
import { facts } from '@/platform'
import { AppText } from '@/ui/app-text'
import { Button } from '@/ui/button'
import { MirroredRow } from '@/ui/mirrored-row'
import { WebNativeOnlyNote } from '@/ui/native-only'
import { AppModal } from '@/ui/overlays/app-modal'
import { space } from '@/ui/theme'

const STEPS = ['sensor.removeGuide.step1', 'sensor.removeGuide.step2', 'sensor.removeGuide.step3'] as const

interface SensorRemoveGuideProps {
  visible: boolean
  onClose(): void
  onRemove(): void
}

/** What to do at the door while its sensor is taken away. */
export function SensorRemoveGuide({ visible, onClose, onRemove }: SensorRemoveGuideProps) {
  const { t } = useT()
  return (
    <AppModal
      visible={visible}
      onRequestClose={onClose}
      aria-label={t('sensor.removeGuide.title')}
      style={{ gap: space.md }}
      actions={
        <MirroredRow style={{ gap: space.md }}>
          <Button
            title={t('common.cancel')}
            variant="secondary"
            onPress={onClose}
            lines={2}
            style={styles.button}
          />
          {!facts.IS_WEB && (
            <Button
              title={t('sensor.removeGuide.cta')}
              variant="danger"
              onPress={onRemove}
              lines={2}
              style={styles.button}
            />
          )}
        </MirroredRow>
      }
    >
      <AppText weight="bold" role="heading">
        {t('sensor.removeGuide.title')}
      </AppText>
      {facts.IS_WEB ? <WebNativeOnlyNote bare /> : <NumberedSteps texts={STEPS.map(step => t(step))} />}
    </AppModal>
  )
}

const styles = StyleSheet.create({
  button: { flex: 1, minHeight: 46, paddingHorizontal: space.md },
})
