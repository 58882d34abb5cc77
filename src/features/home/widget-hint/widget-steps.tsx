import { useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { inDigits, useRowDir, useT } from '@/i18n/i18n'
import type { WidgetKind } from '@/settings/settings-store'
import { MirroredRow } from '@/ui/mirrored-row'
import { GlassSheet } from '@/ui/overlays/GlassSheet'
import { radius, space, useTheme } from '@/ui/theme'
import { AppText, Button } from '@/ui/ui'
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
          {steps.map((step, i) => (
            <Step key={step} number={i + 1} text={step} />
          ))}
        </View>
      </View>
      <Button title={t('widgetHint.gotIt')} fullWidth onPress={finish} />
    </GlassSheet>
  )
}

function Step({ number, text }: { number: number; text: string }) {
  const { c } = useTheme()
  const { lang } = useT()
  return (
    <MirroredRow style={styles.step}>
      <View style={[styles.number, { backgroundColor: c.accentSoft }]}>
        <AppText variant="caption" weight="bold" color={c.accent} center>
          {inDigits(String(number), lang)}
        </AppText>
      </View>
      <AppText variant="label" style={styles.text}>
        {text}
      </AppText>
    </MirroredRow>
  )
}

const styles = StyleSheet.create({
  body: { gap: space.lg, alignItems: 'center' },
  steps: { flex: 1, gap: space.md },
  step: { gap: space.sm, alignItems: 'flex-start' },
  number: {
    minWidth: 24,
    minHeight: 24,
    paddingHorizontal: space.xs,
    borderRadius: radius.full,
    alignItems: 'center',
    justifyContent: 'center',
  },
  text: { flex: 1 },
})
