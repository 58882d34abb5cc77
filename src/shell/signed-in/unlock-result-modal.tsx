import { StyleSheet, View } from 'react-native'
import type { TextKey } from '@/i18n/dictionaries/dictionary'
import { useT } from '@/i18n/lookup'
import type { UnlockResult } from '@/store/device/base/unlock-types'
import { useStore } from '@/store/device-store'
import { AppText } from '@/ui/app-text'
import { Button } from '@/ui/button'
import { Icon } from '@/ui/icon'
import { MirroredRow } from '@/ui/mirrored-row'
import { AppModal } from '@/ui/overlays/app-modal'
import { radius, space, useTheme } from '@/ui/theme'

const TITLES: Record<UnlockResult['outcome'], TextKey> = {
  'not-sent': 'unlockModal.title',
  rejected: 'unlockModal.rejectedTitle',
  'outcome-unknown': 'unlockModal.unknownTitle',
}

/** Why a door was not opened, or may have been, and what to do about it. */
export function UnlockResultModal() {
  const result = useStore(state => state.unlockResult)
  return result && <ResultCard result={result} />
}

function ResultCard({ result: { outcome, title, message, action, retry } }: { result: UnlockResult }) {
  const { t } = useT()
  const { c } = useTheme()
  const clear = useStore(state => state.clearUnlockResult)
  const heading = title ?? t(TITLES[outcome])
  const next = action ?? (retry && { label: t('common.tryAgain'), run: retry })
  const isUnknown = outcome === 'outcome-unknown'
  return (
    <AppModal
      visible
      onRequestClose={clear}
      aria-label={heading}
      style={{ alignItems: 'center' }}
      actions={
        <MirroredRow style={{ gap: space.md }}>
          <Button
            title={t('common.close')}
            variant="secondary"
            lines={3}
            onPress={clear}
            style={styles.button}
          />
          {next && (
            <Button
              title={next.label}
              lines={3}
              onPress={() => {
                clear()
                next.run()
              }}
              style={styles.button}
            />
          )}
        </MirroredRow>
      }
    >
      <View
        style={{
          padding: space.md,
          borderRadius: radius.full,
          backgroundColor: isUnknown ? c.surface : c.dangerSoft,
        }}
      >
        <Icon name="alert-circle" size={32} color={isUnknown ? c.warmInk : c.danger} />
      </View>
      <AppText weight="bold" role="heading" center style={{ marginTop: space.md }}>
        {heading}
      </AppText>
      <AppText variant="label" color={c.textDim} center style={{ marginTop: space.sm }}>
        {message}
      </AppText>
    </AppModal>
  )
}

const styles = StyleSheet.create({
  button: {
    flex: 1,
    height: 'auto',
    minHeight: 44,
    paddingHorizontal: space.md,
    paddingVertical: space.xs,
    borderRadius: radius.buttonMd,
  },
})
