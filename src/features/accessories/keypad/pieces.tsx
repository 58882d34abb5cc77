import type { ReactNode } from 'react'
import { StyleSheet, View } from 'react-native'
import { ltrIsolate, useT } from '@/i18n/i18n'
import { Icon } from '@/ui/icon'
import { MirroredRow } from '@/ui/mirrored-row'
import { space, useTheme } from '@/ui/theme'
import { AppText, Card } from '@/ui/ui'

/** A keypad that has no name yet. */
export function KeypadCard({ keypadId, children }: { keypadId: string; children?: ReactNode }) {
  const { c } = useTheme()
  const { t } = useT()
  return (
    <MirroredRow as={Card} style={styles.row}>
      <Icon name="keypad-outline" size={24} color={c.accent} />
      <View style={styles.fill}>
        <AppText weight="bold">{t('keypad.generic')}</AppText>
        <AppText variant="caption" color={c.textDim}>
          {ltrIsolate(keypadId)}
        </AppText>
      </View>
      {children}
    </MirroredRow>
  )
}

const styles = StyleSheet.create({
  row: { alignItems: 'center', gap: space.md },
  fill: { flex: 1 },
})
