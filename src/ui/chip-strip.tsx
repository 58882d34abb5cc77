import type { ReactNode } from 'react'
import { ScrollView, StyleSheet } from 'react-native'
import { useT } from '@/i18n/lookup'
import { space } from './theme'

/**
 * A row of chips that can be scrolled. It begins where it is scrolled to at first, on the left; in Persian it lies in a
 * mirror, to begin on the right, and each chip has to `flip` its label back.
 */
export const ChipStrip = ({ children }: { children: ReactNode }) => (
  <ScrollView
    horizontal
    keyboardShouldPersistTaps="handled"
    showsHorizontalScrollIndicator={false}
    style={[styles.strip, useT().isRTL && styles.mirrored]}
    contentContainerStyle={styles.chips}
  >
    {children}
  </ScrollView>
)

const styles = StyleSheet.create({
  // The shadows of the chips need room.
  strip: { marginHorizontal: -space.lg, marginVertical: -space.sm },
  mirrored: { transform: [{ scaleX: -1 }] },
  chips: { gap: space.sm, paddingHorizontal: space.lg, paddingVertical: space.sm },
})
