/*
 * Two stateless buttons for choosing an expiry: one holds just an icon, the other looks like a
 * field and shows its current value beside an icon. Both take their colours from the theme and
 * report presses through `onPress`, so the component that renders them owns the value and passes
 * the new label back in.
 */
import { type StyleProp, StyleSheet, type ViewStyle } from 'react-native'
import { useRowDir } from '@/i18n/direction'
import { AppText } from '@/ui/app-text'
import { GlassCircleButton } from '@/ui/glass-circle-button'
import { Icon, type IconName } from '@/ui/icon'
import { PressableScale } from '@/ui/pressable-scale'
import { glassSurface, radius, space, useTheme } from '@/ui/theme'

interface StepButtonProps {
  icon: IconName
  /** What a screen reader says: where the step leads. */
  label: string
  disabled?: boolean
  onPress(): void
}

/**
 * `disabled` blocks the press, is announced through `aria-disabled` and dims the button to 0.4
 * opacity, so all three signals follow one prop.
 */
export function StepButton({ icon, label, disabled = false, onPress }: StepButtonProps) {
  const { c } = useTheme()
  return (
    <GlassCircleButton
      aria-label={label}
      aria-disabled={disabled}
      disabled={disabled}
      onPress={onPress}
      style={disabled && styles.disabled}
    >
      <Icon name={icon} size={20} color={c.accent} />
    </GlassCircleButton>
  )
}

interface PickerButtonProps {
  icon: IconName
  label: string
  /** What the label is, for people who can't see the icon. */
  spokenTitle?: string
  onPress(): void
  /** Takes the free width of its row. */
  grow?: boolean
  /**
   * Applied after the button's own styles, so it wins where both set the same property.
   */
  style?: StyleProp<ViewStyle>
}

/** Looks like a field and opens what fills it. */
export function PickerButton({ icon, label, spokenTitle, onPress, grow = false, style }: PickerButtonProps) {
  const theme = useTheme()
  // Without `spokenTitle` the `aria-label` is undefined and the visible text names the button.
  // With "Date" and "5 May" it becomes "Date: 5 May", so the value is still read out.
  return (
    <PressableScale
      role="button"
      aria-label={spokenTitle && `${spokenTitle}: ${label}`}
      onPress={onPress}
      style={[
        glassSurface(theme, radius.field),
        styles.picker,
        { flexDirection: useRowDir() },
        grow && styles.grow,
        style,
      ]}
    >
      <Icon name={icon} size={18} color={theme.c.accent} />
      <AppText variant="label" weight="semi" style={styles.label}>
        {label}
      </AppText>
    </PressableScale>
  )
}

const styles = StyleSheet.create({
  disabled: { opacity: 0.4 },
  picker: {
    minHeight: 46,
    flexShrink: 1,
    alignItems: 'center',
    gap: space.sm,
    paddingHorizontal: 14,
    paddingVertical: space.sm,
  },
  grow: { flexGrow: 1 },
  label: { flexShrink: 1 },
})
