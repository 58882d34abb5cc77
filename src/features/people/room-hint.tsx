import { useT } from '@/i18n/lookup'
import type { Module } from '@/model/records/module'
import { AppText } from '@/ui/app-text'
import { useTheme } from '@/ui/theme'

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
