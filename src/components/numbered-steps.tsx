import { StyleSheet, View } from 'react-native'
import { inDigits } from '@/i18n/digits'
import { useT } from '@/i18n/lookup'
import { AppText } from '@/ui/app-text'
import { MirroredRow } from '@/ui/mirrored-row'
import { radius, space, useTheme } from '@/ui/theme'

/** What to do, one after the other. The container sets how far apart the steps stand. */
export function NumberedSteps({ texts }: { texts: readonly string[] }) {
  const { c } = useTheme()
  const { lang } = useT()
  return texts.map((text, at) => (
    <MirroredRow key={text} style={styles.step}>
      <View style={[styles.number, { backgroundColor: c.accentSoft }]}>
        <AppText variant="caption" weight="bold" color={c.accent} center>
          {inDigits(at + 1, lang)}
        </AppText>
      </View>
      <AppText variant="label" style={styles.text}>
        {text}
      </AppText>
    </MirroredRow>
  ))
}

const styles = StyleSheet.create({
  step: { alignItems: 'flex-start', gap: space.md },
  number: {
    minWidth: 24,
    minHeight: 24,
    paddingHorizontal: space.xs,
    borderRadius: radius.full,
    alignItems: 'center',
    justifyContent: 'center',
  },
  text: { flex: 1, paddingTop: 1 },
})
