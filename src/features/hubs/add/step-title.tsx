import { useTheme } from '@/ui/theme'
import { AppText } from '@/ui/ui'

export const StepTitle = ({ text }: { text: string }) => (
  <AppText variant="label" weight="semi" role="heading" color={useTheme().c.textDim}>
    {text}
  </AppText>
)
