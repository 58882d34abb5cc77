import { useT } from '@/i18n/lookup'
import { AppText } from '@/ui/app-text'
import { Button } from '@/ui/button'
import { AppModal } from '@/ui/overlays/app-modal'
import { space, useTheme } from '@/ui/theme'

export function NoInternetModal({ visible, onClose }: { visible: boolean; onClose(): void }) {
  const { c } = useTheme()
  const { t } = useT()
  return (
    <AppModal
      visible={visible}
      onRequestClose={onClose}
      aria-label={t('net.offline.title')}
      style={{ gap: space.md }}
    >
      <AppText weight="bold" center>
        {t('net.offline.title')}
      </AppText>
      <AppText variant="label" color={c.textDim} center>
        {t('net.offline.message')}
      </AppText>
      <Button title={t('common.ok')} onPress={onClose} />
    </AppModal>
  )
}
