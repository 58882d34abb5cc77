import { useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { NumberedSteps } from '@/components/numbered-steps'
import { useRowDir } from '@/i18n/direction'
import { useT } from '@/i18n/lookup'
import type { WidgetKind } from '@/settings/settings-store'
import { AppText } from '@/ui/app-text'
import { Button } from '@/ui/button'
import { GlassSheet } from '@/ui/overlays/GlassSheet'
import { space, useTheme } from '@/ui/theme'
import { PhoneDrawing } from './drawings'

interface WidgetStepsProps {
  /** The widget to add; none while the steps are away. */
  kind: WidgetKind | undefined
  onClose(): void
  onDone(kind: WidgetKind): void
}

/** For phones that can't place a widget by themselves. */
export function WidgetSteps({ kind, onClose, onDone }: WidgetStepsProps) {
  const { c } = useTheme()
  const { t } = useT()
  const flexDirection = useRowDir()
  // While the sheet slides out it still speaks of the last one.
  const [shown, setShown] = useState<WidgetKind>('pair')
  if (kind && kind !== shown) setShown(kind)
  const name = t(`widgetHint.w.${shown}.name`)
  const steps = [t('widgetHint.step1'), t('widgetHint.step2Named', { name }), t('widgetHint.step3')]

  const finish = () => {
    onClose()
    onDone(shown)
  }
  return (
    <GlassSheet
      visible={kind !== undefined}
      onClose={onClose}
      title={t('widgetHint.sheet.titleNamed', { name })}
      headerLines={2}
      style={{ gap: space.lg }}
    >
      <AppText variant="label" color={c.textDim}>
        {t('widgetHint.sheet.sub')}
      </AppText>
      <View style={[styles.body, { flexDirection }]}>
        <PhoneDrawing />
        <View style={styles.steps}>
          <NumberedSteps texts={steps} />
        </View>
      </View>
      <Button title={t('widgetHint.gotIt')} fullWidth onPress={finish} />
    </GlassSheet>
  )
}

const styles = StyleSheet.create({
  body: { gap: space.lg, alignItems: 'center' },
  steps: { flex: 1, gap: space.md },
})
