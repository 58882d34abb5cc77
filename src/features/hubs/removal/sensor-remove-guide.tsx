import { CancelOr } from '@/components/form/cancel-or'
import { NumberedSteps } from '@/components/numbered-steps'
import { useT } from '@/i18n/lookup'
import { facts } from '@/platform'
import { Button } from '@/ui/button'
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
      title={t('sensor.removeGuide.title')}
      style={{ gap: space.md }}
      actions={
        facts.IS_WEB ? (
          <Button title={t('common.cancel')} variant="secondary" onPress={onClose} />
        ) : (
          <CancelOr
            title={t('sensor.removeGuide.cta')}
            variant="danger"
            lines={2}
            onPress={onRemove}
            onCancel={onClose}
          />
        )
      }
    >
      {facts.IS_WEB ? <WebNativeOnlyNote bare /> : <NumberedSteps texts={STEPS.map(step => t(step))} />}
    </AppModal>
  )
}
