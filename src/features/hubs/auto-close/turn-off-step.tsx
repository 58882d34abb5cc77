import { ScrollView, StyleSheet, View } from 'react-native'
import { TextLink } from '@/components/form/text-link'
import { BottomBar } from '@/components/pager'
import { useT } from '@/i18n/i18n'
import type { AutoCloseReason } from '@/model/doors/auto-close-rules'
import { space, useTheme } from '@/ui/theme'
import { AppText, Button } from '@/ui/ui'
import { Badge } from './badge'
import { DoorChoice, type DoorChoiceProps } from './door-choice'

interface TurnOffStepProps extends DoorChoiceProps {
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
      <ScrollView style={styles.fill} contentContainerStyle={styles.content}>
        <Badge icon="alert-circle-outline" color={c.warmInk} />
        <View style={styles.text}>
          <AppText variant="heading" weight="bold" center>
            {t(`autoClose.reason.${reason}`)}
          </AppText>
          <AppText color={c.textDim} center>
            {t('autoClose.p1.body')}
          </AppText>
        </View>
        <DoorChoice {...choice} />
      </ScrollView>
      <BottomBar>
        <Button title={t('autoClose.turnOff')} loading={isSaving} onPress={onTurnOff} />
        <TextLink title={t('common.cancel')} disabled={isSaving} onPress={onClose} />
      </BottomBar>
    </>
  )
}

const styles = StyleSheet.create({
  fill: { flex: 1 },
  content: { flexGrow: 1, gap: space.lg, paddingHorizontal: space.lg, paddingVertical: space.xl },
  text: { gap: space.sm },
})
