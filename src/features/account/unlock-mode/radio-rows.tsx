/*
 * Draws a list of choices, each with a title and a line of explanation, of which one can be on.
 * The choice itself lives with the caller: `value` is compared with the options, and a press is
 * only reported through `onChange`. The mark therefore moves when the caller passes the new
 * `value` back, not before.
 */
import { StyleSheet, View } from 'react-native'
import { Ruled } from '@/components/rows/section'
import { AppText } from '@/ui/app-text'
import { Row } from '@/ui/list'
import { useTheme } from '@/ui/theme'

interface RadioRowsProps<T> {
  label: string
  /**
   * A `value` is also the row's key, so no two options may share one.
   */
  options: readonly { value: T; title: string; desc: string }[]
  /** May be none of the options. */
  value: unknown
  /**
   * Also called when the option pressed is already on.
   */
  onChange(value: T): void
}

/** Choices that need a word of explanation each. */
export function RadioRows<T extends string>({ label, options, value, onChange }: RadioRowsProps<T>) {
  const { c } = useTheme()
  return (
    // On a phone the title above has said it.
    <View role="radiogroup" aria-label={label} importantForAccessibility="no">
      {options.map(option => {
        // A `value` that matches no option leaves all the rows off.
        const isOn = option.value === value
        return (
          <Ruled key={option.value}>
            <Row
              role="radio"
              aria-checked={isOn}
              leading={<Radio on={isOn} />}
              onPress={() => onChange(option.value)}
            >
              <AppText variant="label" weight="bold" color={isOn ? c.accent : c.text}>
                {option.title}
              </AppText>
              <AppText variant="caption" color={c.textDim}>
                {option.desc}
              </AppText>
            </Row>
          </Ruled>
        )
      })}
    </View>
  )
}

/**
 * The dot is no view of its own: a border of 6 on both sides of a box of 20 leaves a middle of 8.
 */
function Radio({ on }: { on: boolean }) {
  const { c } = useTheme()
  return (
    <View
      style={[
        styles.radio,
        on
          ? { borderWidth: 6, borderColor: c.accent, backgroundColor: c.onAccent }
          : { borderColor: c.borderStrong },
      ]}
    />
  )
}

const styles = StyleSheet.create({
  radio: { width: 20, height: 20, borderRadius: 10, borderWidth: 2 },
})
