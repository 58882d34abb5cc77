import { Pressable, StyleSheet } from 'react-native'
import { AppText } from './app-text'
import { chosen } from './chosen'
import { MirroredRow } from './mirrored-row'
import { glassSurface, liquidPill, useTheme } from './theme'

type Choice = string | number | boolean | null | undefined

interface SegmentedProps<T extends Choice> {
  options: readonly { value: NoInfer<T>; label: string }[]
  value: T
  onChange(value: NoInfer<T>): void
}

/** Half of the height of one line; names that need more lines keep these corners. */
const OUTER = 24
const INNER = 20

export function Segmented<T extends Choice>({ options, value, onChange }: SegmentedProps<T>) {
  const theme = useTheme()
  const { c, g } = theme
  return (
    <MirroredRow style={[glassSurface(theme, OUTER), styles.track]}>
      {options.map(option => {
        const selected = option.value === value
        return (
          <Pressable
            key={String(option.value)}
            role="button"
            {...chosen(selected)}
            hitSlop={{ top: 4, bottom: 4 }}
            onPress={() => onChange(option.value)}
            style={[styles.option, selected && liquidPill(theme, INNER)]}
          >
            <AppText
              variant="label"
              weight="bold"
              center
              maxFontSizeMultiplier={1.2}
              color={selected ? g.hiTint : c.textDim}
            >
              {option.label}
            </AppText>
          </Pressable>
        )
      })}
    </MirroredRow>
  )
}

const styles = StyleSheet.create({
  track: { minHeight: 2 * OUTER, padding: OUTER - INNER },
  option: {
    flex: 1,
    paddingHorizontal: 8,
    paddingVertical: 4,
    borderRadius: INNER,
    alignItems: 'center',
    justifyContent: 'center',
  },
})
