import { useAuthUser } from '@/core/session/auth-store'
import { useT } from '@/i18n/lookup'
import { formatPhoneNumber } from '@/i18n/phone-numbers'
import { contactOf } from '@/model/records/people'
import { signOut } from '@/store/sign-out'
import { ConfirmModal } from '@/ui/overlays/confirm-modal'

/** Signs the person out, if they mean it. */
export function SignOutQuestion({ visible, onClose }: { visible: boolean; onClose(): void }) {
  const { t } = useT()
  const user = useAuthUser()
  const phone = formatPhoneNumber((user && contactOf(user)) ?? '')
  return (
    <ConfirmModal
      visible={visible}
      onClose={onClose}
      title={t('profile.signOut')}
      message={t('profile.signOut.confirm', { phone })}
      confirmLabel={t('profile.signOut')}
      destructive
      onConfirm={() => {
        onClose()
        signOut()
      }}
    />
  )
}
