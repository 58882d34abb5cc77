import { StyleSheet } from 'react-native'
import { useT } from '@/i18n/lookup'
import { Button } from '@/ui/button'
import { MirroredRow } from '@/ui/mirrored-row'
import { space } from '@/ui/theme'

interface SaveOrCancelProps {
  /** What is on its way to the server can't be cancelled. */
  isSaving: boolean
  onSave(): void
  onCancel(): void
}

/** The buttons of an editor that has opened within a page. */
export function SaveOrCancel({ isSaving, onSave, onCancel }: SaveOrCancelProps) {
  const { t } = useT()
  return (
    <MirroredRow style={{ gap: space.md }}>
      <Button title={t('common.save')} loading={isSaving} onPress={onSave} style={styles.button} />
      <Button
        title={t('common.cancel')}
        variant="ghost"
        disabled={isSaving}
        onPress={onCancel}
        style={styles.button}
      />
    </MirroredRow>
  )
}

const styles = StyleSheet.create({ button: { flex: 1 } })
