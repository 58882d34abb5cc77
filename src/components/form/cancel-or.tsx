import { StyleSheet } from 'react-native'
import { useT } from '@/i18n/lookup'
import { Button, type ButtonProps } from '@/ui/button'
import { MirroredRow } from '@/ui/mirrored-row'
import { space } from '@/ui/theme'

/** The buttons of a dialog: "Cancel", and beside it the one that does what the dialog is for. */
export function CancelOr({ onCancel, ...button }: ButtonProps & { onCancel(): void }) {
  const { t } = useT()
  return (
    <MirroredRow style={{ gap: space.md }}>
      <Button
        title={t('common.cancel')}
        variant="secondary"
        lines={button.lines}
        onPress={onCancel}
        style={styles.button}
      />
      <Button {...button} style={styles.button} />
    </MirroredRow>
  )
}

const styles = StyleSheet.create({ button: { flex: 1, minHeight: 46, paddingHorizontal: space.md } })
