import { useState } from 'react'
import { StyleSheet } from 'react-native'
import { useT } from '@/i18n/lookup'
import { AppText } from '../app-text'
import { Button } from '../button'
import { Checkbox } from '../checkbox'
import { MirroredRow } from '../mirrored-row'
import { radius, space, useTheme } from '../theme'
import { AppModal } from './app-modal'

interface ConfirmModalProps {
  visible: boolean
  onClose(): void
  title: string
  message: string
  confirmLabel: string
  /** "Cancel" unless that could be taken for the step itself. */
  cancelLabel?: string
  /** The dialog stays until the caller hides it. */
  onConfirm(): void
  destructive?: boolean
  /** For the gravest steps: a text that has to be ticked before the confirm button works. */
  ackLabel?: string
}

/** The question before an irreversible step. */
export function ConfirmModal({ visible, ...question }: ConfirmModalProps) {
  // Made anew at each opening, so that the tick never survives a closing.
  return visible ? <Question {...question} /> : null
}

function Question({
  onClose,
  title,
  message,
  confirmLabel,
  cancelLabel,
  onConfirm,
  destructive = false,
  ackLabel,
}: Omit<ConfirmModalProps, 'visible'>) {
  const { c } = useTheme()
  const { t } = useT()
  const [ticked, setTicked] = useState(false)
  return (
    <AppModal
      visible
      onRequestClose={onClose}
      title={title}
      style={{ paddingBottom: space.md }}
      actions={
        <>
          {ackLabel && (
            <Checkbox checked={ticked} onChange={setTicked} aria-label={ackLabel} style={styles.tick}>
              <AppText variant="caption" weight="semi">
                {ackLabel}
              </AppText>
            </Checkbox>
          )}
          <MirroredRow style={styles.buttons}>
            <Button
              title={cancelLabel ?? t('common.cancel')}
              variant="secondary"
              lines={2}
              onPress={onClose}
              style={styles.button}
            />
            <Button
              title={confirmLabel}
              variant={destructive ? 'danger' : 'primary'}
              // "Make permanent member" on a phone that is 360 wide.
              lines={3}
              disabled={Boolean(ackLabel) && !ticked}
              onPress={onConfirm}
              style={styles.button}
            />
          </MirroredRow>
        </>
      }
    >
      <AppText variant="caption" color={c.textDim} style={{ marginTop: space.sm }}>
        {message}
      </AppText>
    </AppModal>
  )
}

const styles = StyleSheet.create({
  tick: { marginBottom: space.md },
  buttons: { gap: space.md },
  button: {
    flex: 1,
    height: 'auto',
    minHeight: 44,
    // "Remove" in the largest letters on a phone that is 320 wide.
    paddingHorizontal: space.sm,
    paddingVertical: space.xs,
    borderRadius: radius.buttonMd,
  },
})
