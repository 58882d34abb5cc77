/*
 * Explains in a dialog why the server couldn't be reached, with one button to close it. The parent
 * controls `visible`, while `useServerTrouble` chooses the text.
 */
import { useT } from '@/i18n/lookup'
import { AppText } from '@/ui/app-text'
import { Button } from '@/ui/button'
import { AppModal } from '@/ui/overlays/app-modal'
import { space, useTheme } from '@/ui/theme'
import { useServerTrouble } from '../load/use-server-trouble'

/** For whoever couldn't reach the server. */
export function NoInternetModal({ visible, onClose }: { visible: boolean; onClose(): void }) {
  const { c } = useTheme()
  const { t } = useT()
  const trouble = useServerTrouble()
  // Without a known trouble nothing appears, even if `visible` is true. Its value is also the
  // prefix of the text keys, so each kind needs a `title` and a `message`.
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
