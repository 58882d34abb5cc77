import { useEffect, useState } from 'react'
import { isOnline } from '@/core/session/connectivity'
import { useT } from '@/i18n/lookup'
import { AppText } from '@/ui/app-text'
import { Button } from '@/ui/button'
import { AppModal } from '@/ui/overlays/app-modal'
import { space, useTheme } from '@/ui/theme'

/** For whoever couldn't reach the server: the phone may have no network, or one that doesn't lead there, as with a VPN. */
export function NoInternetModal({ visible, onClose }: { visible: boolean; onClose(): void }) {
  const { c } = useTheme()
  const { t } = useT()
  const [trouble, setTrouble] = useState<'net.offline' | 'net.noServer'>()
  useEffect(() => {
    void isOnline().then(online => setTrouble(online === false ? 'net.offline' : 'net.noServer'))
  }, [])
  if (!trouble) return null
  const title = t(`${trouble}.title`)
  return (
    <AppModal visible={visible} onRequestClose={onClose} aria-label={title} style={{ gap: space.md }}>
      <AppText weight="bold" center>
        {title}
      </AppText>
      <AppText variant="label" color={c.textDim} center>
        {t(`${trouble}.message`)}
      </AppText>
      <Button title={t('common.ok')} onPress={onClose} />
    </AppModal>
  )
}
