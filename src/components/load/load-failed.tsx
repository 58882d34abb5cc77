import { StyleSheet, View } from 'react-native'
import { useT } from '@/i18n/lookup'
import { useStore } from '@/store/device-store'
import { syncHouse } from '@/store/house-store'
import { AppText } from '@/ui/app-text'
import { Button } from '@/ui/button'
import { space, useTheme } from '@/ui/theme'

/** Stands in place of what the server couldn't be asked for. */
export function LoadFailed({ error, onRetry }: { error: string; onRetry?(): void }) {
  const { c } = useTheme()
  const { t } = useT()
  const fetchAll = useStore(state => state.fetchAll)
  const isLoading = useStore(state => state.loading)
  const loadAll = () => {
    void fetchAll()
    void syncHouse()
  }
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
        onPress={onRetry ?? loadAll}
      />
    </View>
  )
}

const styles = StyleSheet.create({
  failed: { gap: space.lg, paddingVertical: space.xxl, alignItems: 'center' },
})
