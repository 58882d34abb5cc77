import { StyleSheet, View } from 'react-native'
import { useT } from '@/i18n/i18n'
import { useStore } from '@/store/device-store'
import { space, useTheme } from '@/ui/theme'
import { AppText, Button } from '@/ui/ui'

/** Stands in place of what the server couldn't be asked for. */
export function LoadFailed({ error, onRetry }: { error: string; onRetry?(): void }) {
  const { c } = useTheme()
  const { t } = useT()
  const fetchAll = useStore(state => state.fetchAll)
  const isLoading = useStore(state => state.loading)
  return (
    <View style={styles.failed}>
      <AppText color={c.danger} center role="alert">
        {error}
      </AppText>
      <Button
        title={t('common.tryAgain')}
        variant="secondary"
        fullWidth
        loading={!onRetry && isLoading}
        onPress={onRetry ?? fetchAll}
      />
    </View>
  )
}

const styles = StyleSheet.create({
  failed: { gap: space.lg, paddingVertical: space.xxl, alignItems: 'center' },
})
