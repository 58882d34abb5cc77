import { StyleSheet, View } from 'react-native'
import { useTheme } from '@/ui/theme'

export function ProgressDots({ total, active }: { total: number; active: number }) {
  const { dark, c, g } = useTheme()
  const rest = dark ? g.border : c.borderStrong
  return (
    <View style={styles.row} aria-hidden>
      {Array.from({ length: total }, (_, at) => (
        <View
          // biome-ignore lint/suspicious/noArrayIndexKey: a dot is its place
          key={at}
          style={[
            styles.dot,
            at === active ? { width: 22, backgroundColor: c.accent } : { backgroundColor: rest },
          ]}
        />
      ))}
    </View>
  )
}

const styles = StyleSheet.create({
  // Left to right in every language, as the pages are.
  row: { flexDirection: 'row', justifyContent: 'center', gap: 8 },
  dot: { width: 7, height: 7, borderRadius: 999 },
})
