import { TextLink } from '@/components/form/text-link'
import { BottomBar } from '@/components/pager'
import { useT } from '@/i18n/lookup'
import type { AutoCloseReason } from '@/model/doors/auto-close-rules'
import { Button } from '@/ui/button'
import { useTheme } from '@/ui/theme'
import { GateChoice, type GateChoiceProps } from './gate-choice'
import { StepBody } from './step-body'

interface TurnOffStepProps extends GateChoiceProps {
  reason: AutoCloseReason
  isSaving: boolean
  onTurnOff(): void
  onClose(): void
}

/** For a gate that is to close by itself, but can't: why, and the end of it. */
export function TurnOffStep({ reason, isSaving, onTurnOff, onClose, ...choice }: TurnOffStepProps) {
  const { c } = useTheme()
  const { t } = useT()
  return (
    <>
      <StepBody
        icon="alert-circle-outline"
        color={c.warmInk}
        title={t(`autoClose.reason.${reason}`)}
        body={t('autoClose.p1.body')}
      >
        <GateChoice {...choice} />
      </StepBody>
      <BottomBar>
        <Button title={t('autoClose.turnOff')} loading={isSaving} onPress={onTurnOff} />
        <TextLink title={t('common.cancel')} disabled={isSaving} onPress={onClose} />
      </BottomBar>
    </>
  )
}
