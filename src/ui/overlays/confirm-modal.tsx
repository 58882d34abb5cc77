import { useState } from 'react'
import { Pressable, StyleSheet, View } from 'react-native'
import { useRowDir, useT } from '@/i18n/i18n'
import { AppText } from '../app-text'
import { Button } from '../button'
import { Icon } from '../icon'
import { radius, space, useTheme } from '../theme'
import { AppModal } from './app-modal'

interface ConfirmModalProps {
  visible: boolean
  onClose(): void
  title: string
  message: string
  confirmLabel: string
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
  onConfirm,
  destructive = false,
  ackLabel,
}: Omit<ConfirmModalProps, 'visible'>) {
  const { c } = useTheme()
  const { t } = useT()
  const flexDirection = useRowDir()
  const [ticked, setTicked] = useState(false)
  return (
    <AppModal visible onRequestClose={onClose} aria-label={title}>
      <AppText weight="bold">{title}</AppText>
      <AppText variant="caption" color={c.textDim} style={styles.message}>
        {message}
      </AppText>
      {ackLabel && <Acknowledgement label={ackLabel} ticked={ticked} onPress={() => setTicked(!ticked)} />}
      <View style={{ flexDirection, gap: space.md }}>
        <Button
          title={t('common.cancel')}
          variant="secondary"
          lines={2}
          onPress={onClose}
          style={styles.button}
        />
        <Button
          title={confirmLabel}
          variant={destructive ? 'danger' : 'primary'}
          lines={2}
          disabled={Boolean(ackLabel) && !ticked}
          onPress={onConfirm}
          style={styles.button}
        />
      </View>
    </AppModal>
  )
}

function Acknowledgement({ label, ticked, onPress }: { label: string; ticked: boolean; onPress(): void }) {
  const { c } = useTheme()
  return (
    <Pressable
      role="checkbox"
      aria-checked={ticked}
      aria-label={label}
      hitSlop={8}
      onPress={onPress}
      style={[styles.acknowledgement, { flexDirection: useRowDir() }]}
    >
      <View
        style={[
          styles.box,
          { borderColor: c.borderStrong },
          ticked && { borderColor: c.accent, backgroundColor: c.accent },
        ]}
      >
        {ticked && <Icon name="checkmark" size={14} color={c.onAccent} />}
      </View>
      <AppText variant="caption" weight="semi" style={styles.label}>
        {label}
      </AppText>
    </Pressable>
  )
}

const styles = StyleSheet.create({
  message: { marginTop: space.sm, marginBottom: space.md },
  acknowledgement: { alignItems: 'center', gap: space.sm, marginBottom: space.md },
  box: {
    width: 22,
    height: 22,
    borderRadius: radius.xs,
    borderWidth: 1.5,
    alignItems: 'center',
    justifyContent: 'center',
  },
  label: { flex: 1 },
  button: {
    flex: 1,
    height: 'auto',
    minHeight: 44,
    paddingHorizontal: space.md,
    paddingVertical: space.xs,
    borderRadius: radius.buttonMd,
  },
})
