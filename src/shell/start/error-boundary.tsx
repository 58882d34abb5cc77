import type { ErrorBoundaryProps } from 'expo-router'
import { useEffect } from 'react'
import { StyleSheet, View } from 'react-native'
import { wireForegroundOta } from '@/core/update-policy/bundle'
import { useT } from '@/i18n/lookup'
import { crashReporter, nativeSplash } from '@/platform'
import { AppText } from '@/ui/app-text'
import { Button } from '@/ui/button'
import { space, useTheme } from '@/ui/theme'

/** Stands in for the whole app after a page has failed to draw. */
export function ErrorBoundary({ error, retry }: ErrorBoundaryProps) {
  const { c } = useTheme()
  const { t } = useT()
  useEffect(() => {
    crashReporter.capture(error)
    nativeSplash.hide()
  }, [error])
  // The page may fail each time, and only a newer bundle ends that.
  useEffect(wireForegroundOta, [])
  return (
    <View style={[styles.page, { backgroundColor: c.bg }]}>
      <AppText center>{t('common.error.generic')}</AppText>
      <Button title={t('common.tryAgain')} onPress={retry} />
    </View>
  )
}

const styles = StyleSheet.create({
  page: { flex: 1, alignItems: 'center', justifyContent: 'center', gap: space.lg, padding: space.xl },
})
