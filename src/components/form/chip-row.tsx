import type { ReactNode } from 'react'
import { StyleSheet, View } from 'react-native'
import { MirroredRow } from '@/ui/mirrored-row'
import { space } from '@/ui/theme'
import { FieldLabel } from './field-label'

/** What the chips under it choose. */
export function ChipRow({ label, children }: { label: string; children: ReactNode }) {
  return (
    <View style={styles.row}>
      <FieldLabel text={label} />
      {/* On a phone the label has said it. */}
      <MirroredRow role="group" aria-label={label} importantForAccessibility="no" style={styles.chips}>
        {children}
      </MirroredRow>
    </View>
  )
}

const styles = StyleSheet.create({
  row: { gap: space.sm },
  chips: { flexWrap: 'wrap', alignItems: 'center', gap: space.sm, rowGap: space.md },
})
