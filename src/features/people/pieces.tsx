import { useState } from 'react'
import { StyleSheet } from 'react-native'
import { useRowDir } from '@/i18n/direction'
import { useT } from '@/i18n/lookup'
import { useBusy } from '@/lib/use-busy'
import type { Module } from '@/model/records/module'
import { AppText } from '@/ui/app-text'
import { Button, type ButtonProps } from '@/ui/button'
import { Icon, type IconName } from '@/ui/icon'
import { ConfirmModal } from '@/ui/overlays/confirm-modal'
import { PressableScale } from '@/ui/pressable-scale'
import { space, useTheme } from '@/ui/theme'

/** Where the hub is, if anybody has said. */
export function useRoom({ room }: Module): string | undefined {
  const { t } = useT()
  return room && room !== '—' && room !== t('home.needsSetup') ? room : undefined
}

export function RoomHint({ module }: { module: Module }) {
  const { c } = useTheme()
  const room = useRoom(module)
  return (
    room !== undefined && (
      <AppText variant="caption" color={c.textDim}>
        {room}
      </AppText>
    )
  )
}

interface SmallLinkProps {
  title: string
  icon?: IconName
  color?: string
  onPress(): void
}

/** A choice beside the main ones, as wide as its words. */
export function SmallLink({ title, icon, color, onPress }: SmallLinkProps) {
  const { c } = useTheme()
  const flexDirection = useRowDir()
  return (
    <PressableScale
      role="button"
      hitSlop={10}
      onPress={onPress}
      style={[styles.link, { flexDirection, alignSelf: flexDirection === 'row' ? 'flex-start' : 'flex-end' }]}
    >
      {icon && <Icon name={icon} size={15} color={color ?? c.accent} />}
      <AppText variant="caption" weight="semi" color={color ?? c.accent}>
        {title}
      </AppText>
    </PressableScale>
  )
}

interface AskingButtonProps extends ButtonProps {
  /** The name of whom or what it is about. */
  about: string
  question: string
  /** What the person presses to go on; else the title once more. */
  answer?: string
  destructive?: boolean
  ackLabel?: string
  onConfirm(): Promise<unknown>
}

/** A button for a grave step: the person is asked first. */
export function AskingButton({
  about,
  question,
  answer,
  destructive = true,
  ackLabel,
  onConfirm,
  ...button
}: AskingButtonProps) {
  const [asking, setAsking] = useState(false)
  const { busy, run } = useBusy()
  return (
    <>
      <Button {...button} loading={busy} onPress={() => setAsking(true)} />
      <ConfirmModal
        visible={asking}
        title={about}
        message={question}
        confirmLabel={answer ?? button.title}
        destructive={destructive}
        ackLabel={ackLabel}
        onClose={() => setAsking(false)}
        onConfirm={() => {
          setAsking(false)
          void run(async () => {
            await onConfirm()
          })
        }}
      />
    </>
  )
}

const styles = StyleSheet.create({
  link: { alignItems: 'center', gap: space.xs, minHeight: 24 },
})
