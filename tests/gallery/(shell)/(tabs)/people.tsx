/*
 * Shows three avatar rows and three buttons, each of which raises a different dialog. One state
 * value names the dialog that is up: a button sets it, each dialog compares it with its own name
 * to get `visible`, and the handlers given to the dialogs set it back to null. Confirming or
 * saving does nothing beyond closing.
 */
import { useState } from 'react'
import { useT } from '@/i18n/i18n'
import { AuthField } from '@/ui/auth-field'
import { GlassScreen } from '@/ui/glass'
import { space, useTheme } from '@/ui/theme'
import { AppModal, AppText, Avatar, Button, Card, ConfirmModal, Row } from '@/ui/ui'

/**
 * Translation keys, not names to show: each is the React key of its row and is put through `t` for
 * both the avatar and the text.
 */
const people = ['common.owner', 'common.member', 'common.guest'] as const

export default function Dialogs() {
  const { c } = useTheme()
  const { t } = useT()
  // One value instead of three flags, so two dialogs can't be up together; null means none is.
  const [open, setOpen] = useState<'confirm' | 'plain' | 'field' | null>(null)
  // Confirm, save, cancel and backdrop press all end here, so no dialog reports which way it was
  // left.
  const close = () => setOpen(null)
  return (
    <GlassScreen tabBar contentStyle={{ gap: space.md }}>
      <Card>
        {people.map(person => (
          <Row key={person} leading={<Avatar name={t(person)} />}>
            <AppText weight="semi">{t(person)}</AppText>
          </Row>
        ))}
      </Card>
      <Button title={t('deleteAccount.button')} variant="danger" onPress={() => setOpen('confirm')} />
      <Button title={t('common.confirm')} variant="secondary" onPress={() => setOpen('plain')} />
      <Button title={t('house.add')} onPress={() => setOpen('field')} />

      <ConfirmModal
        visible={open === 'confirm'}
        onClose={close}
        title={t('deleteAccount.confirm.title')}
        message={t('deleteAccount.confirm.message')}
        ackLabel={t('deleteAccount.confirm.ack')}
        confirmLabel={t('deleteAccount.confirm.button')}
        onConfirm={close}
        destructive
      />
      <ConfirmModal
        visible={open === 'plain'}
        onClose={close}
        title={t('deleteAccount.confirm.title')}
        message={t('deleteAccount.confirm.message')}
        confirmLabel={t('common.confirm')}
        onConfirm={close}
      />
      <AppModal visible={open === 'field'} onRequestClose={close} onBackdropPress={close}>
        <AppText weight="bold" center>
          {t('house.add')}
        </AppText>
        <AppText variant="caption" color={c.textDim} center style={{ marginTop: space.xs }}>
          {t('house.sub')}
        </AppText>
        <AuthField placeholder={t('house.name.placeholder')} mt={space.md} />
        <Button title={t('common.save')} onPress={close} style={{ marginTop: space.md }} />
      </AppModal>
    </GlassScreen>
  )
}
