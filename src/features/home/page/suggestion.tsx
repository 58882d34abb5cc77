import type { ReactNode } from 'react'
import { View } from 'react-native'
import { useT } from '@/i18n/lookup'
import { AppText } from '@/ui/app-text'
import { Button } from '@/ui/button'
import { AppModal } from '@/ui/overlays/app-modal'
import { space, useTheme } from '@/ui/theme'

interface SuggestionProps {
  visible?: boolean
  title: string
  body: string
  /** The button that takes it up. */
  action: string
  onAccept(): void
  onLater(): void
  children?: ReactNode
}

/** Something to do now that can also wait. */
export function Suggestion({
  visible = true,
  title,
  body,
  action,
  onAccept,
  onLater,
  children,
}: SuggestionProps) {
  const { c } = useTheme()
  const { t } = useT()
  return (
    <AppModal
      visible={visible}
      onRequestClose={onLater}
      title={title}
      style={{ gap: space.sm }}
      actions={
        <View style={{ gap: space.sm }}>
          <Button title={action} onPress={onAccept} />
          <Button title={t('update.later')} variant="ghost" onPress={onLater} />
        </View>
      }
    >
      <AppText variant="label" color={c.textDim}>
        {body}
      </AppText>
      {children}
    </AppModal>
  )
}
