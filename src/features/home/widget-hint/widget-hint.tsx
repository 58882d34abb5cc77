import { type ReactNode, useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { placedWidgetCount, requestPinWidget } from '@/core/keys/native-unlock'
import { useRowDir } from '@/i18n/direction'
import { useT } from '@/i18n/lookup'
import { useOnArrival } from '@/navigation/arrival'
import { useSettings, type WidgetKind } from '@/settings/settings-store'
import { AppText } from '@/ui/app-text'
import { Button } from '@/ui/button'
import { GlassCard } from '@/ui/glass-card'
import { MirroredRow } from '@/ui/mirrored-row'
import { space, useTheme } from '@/ui/theme'
import { PhoneDrawing } from './drawings'
import { WidgetPicker } from './widget-picker'
import { WidgetSteps } from './widget-steps'
import { WIDGETS } from './widgets'

/** Invites people to put a widget on their home screen, until they have one or want none. */
export function WidgetHint() {
  const isDismissed = useSettings(settings => settings.widgetHintDismissed)
  const [placed, setPlaced] = useState(placedWidgetCount)
  useOnArrival(() => setPlaced(placedWidgetCount()))
  return !isDismissed && placed === 0 ? <Invitation /> : null
}

function Invitation() {
  const { t } = useT()
  const asked = useSettings(({ widgetHintAsked }) => WIDGETS.find(({ kind }) => kind === widgetHintAsked))
  const dismiss = () => useSettings.getState().setWidgetHintDismissed(true)
  const [isPicking, setPicking] = useState(false)
  /** Whose steps are shown. */
  const [manual, setManual] = useState<WidgetKind>()

  function pick(kind: WidgetKind) {
    setPicking(false)
    if (requestPinWidget(kind)) useSettings.getState().setWidgetHintAsked(kind)
    else setManual(kind)
  }
  return (
    <>
      {asked ? (
        <HintCard
          title={t('widgetHint.confirm.title')}
          body={t('widgetHint.confirm.body', { name: t(`widgetHint.w.${asked.kind}.name`) })}
        >
          <Button style={styles.button} title={t('widgetHint.confirm.yes')} onPress={dismiss} />
          <Button
            style={styles.button}
            title={t('widgetHint.confirm.another')}
            variant="secondary"
            onPress={() => setPicking(true)}
          />
        </HintCard>
      ) : (
        <HintCard picture={<PhoneDrawing />} title={t('widgetHint.title')} body={t('widgetHint.body')}>
          <Button style={styles.button} title={t('widgetHint.add')} onPress={() => setPicking(true)} />
          <Button style={styles.button} title={t('widgetHint.later')} variant="secondary" onPress={dismiss} />
        </HintCard>
      )}
      <WidgetPicker visible={isPicking} onClose={() => setPicking(false)} onPick={pick} />
      <WidgetSteps
        kind={manual}
        onClose={() => setManual(undefined)}
        onDone={kind => useSettings.getState().setWidgetHintAsked(kind)}
      />
    </>
  )
}

interface HintCardProps {
  picture?: ReactNode
  title: string
  body: string
  /** Buttons. */
  children: ReactNode
}

function HintCard({ picture, title, body, children }: HintCardProps) {
  const { c } = useTheme()
  const flexDirection = useRowDir()
  return (
    <GlassCard style={styles.card}>
      <View style={[styles.head, { flexDirection }]}>
        {picture}
        <View style={styles.texts}>
          <AppText weight="bold" role="heading">
            {title}
          </AppText>
          <AppText variant="label" color={c.textDim}>
            {body}
          </AppText>
        </View>
      </View>
      <MirroredRow style={styles.buttons}>{children}</MirroredRow>
    </GlassCard>
  )
}

const styles = StyleSheet.create({
  card: { padding: space.lg, gap: space.lg },
  button: { flexGrow: 1 },
  head: { gap: space.md, alignItems: 'center' },
  texts: { flex: 1, gap: space.xs },
  /** One below the other where the texts are too long. */
  buttons: { flexWrap: 'wrap', alignItems: 'center', gap: space.sm },
})
