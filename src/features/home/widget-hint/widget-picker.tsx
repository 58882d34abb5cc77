import { StyleSheet, View } from 'react-native'
import { inDigits } from '@/i18n/digits'
import { ltrIsolate, useRowDir } from '@/i18n/direction'
import { useT } from '@/i18n/lookup'
import type { WidgetKind } from '@/settings/settings-store'
import { AppText } from '@/ui/app-text'
import { Chip } from '@/ui/chip'
import { MirroredRow } from '@/ui/mirrored-row'
import { GlassSheet } from '@/ui/overlays/GlassSheet'
import { PressableScale } from '@/ui/pressable-scale'
import { glassWell, radius, space, useTheme } from '@/ui/theme'
import { WidgetDrawing } from './drawings'
import { WIDGETS, type Widget } from './widgets'

interface WidgetPickerProps {
  visible: boolean
  onClose(): void
  onPick(kind: WidgetKind): void
}

export function WidgetPicker({ visible, onClose, onPick }: WidgetPickerProps) {
  const { t } = useT()
  return (
    <GlassSheet
      visible={visible}
      onClose={onClose}
      title={t('widgetHint.pick.title')}
      subtitle={t('widgetHint.pick.sub')}
      headerLines={2}
      style={styles.list}
    >
      {WIDGETS.map(widget => (
        <WidgetRow
          key={widget.kind}
          widget={widget}
          isRecommended={widget === WIDGETS[0]}
          onPress={() => onPick(widget.kind)}
        />
      ))}
    </GlassSheet>
  )
}

interface WidgetRowProps {
  widget: Widget
  isRecommended: boolean
  onPress(): void
}

function WidgetRow({ widget, isRecommended, onPress }: WidgetRowProps) {
  const theme = useTheme()
  const { t, lang } = useT()
  const flexDirection = useRowDir()
  const { kind, columns, rows } = widget
  const name = t(`widgetHint.w.${kind}.name`)
  const size = ltrIsolate(inDigits(`${columns}×${rows}`, lang))
  return (
    <PressableScale
      role="button"
      aria-label={`${name} · ${size}`}
      onPress={onPress}
      style={[glassWell(theme, radius.cardInner), styles.row, { flexDirection }]}
    >
      <View style={styles.drawing}>
        <WidgetDrawing widget={widget} />
      </View>
      <View style={styles.texts}>
        <MirroredRow style={styles.name}>
          <AppText weight="bold">{name}</AppText>
          <Chip size="sm" label={size} />
          {isRecommended && <Chip size="sm" active label={t('widgetHint.recommended')} />}
        </MirroredRow>
        <AppText variant="caption" color={theme.c.textDim}>
          {t(`widgetHint.w.${kind}.desc`)}
        </AppText>
      </View>
    </PressableScale>
  )
}

const styles = StyleSheet.create({
  list: { gap: space.sm },
  row: { padding: space.md, gap: space.sm, alignItems: 'center' },
  drawing: { width: 64, alignItems: 'center' },
  texts: { flex: 1, gap: space.xs },
  name: { flexWrap: 'wrap', alignItems: 'center', gap: 6 },
})
