import { useRouter } from 'expo-router'
import { View } from 'react-native'
import { useRowDir } from '@/i18n/direction'
import { AppText } from '@/ui/app-text'
import { Icon } from '@/ui/icon'
import { PressableScale } from '@/ui/pressable-scale'
import { useTheme } from '@/ui/theme'

export interface Notice {
  /** A close command that failed, or a set-up that lacks its last step. */
  noticeKind?: 'missed' | 'pending'
  noticeText: string
  /** The endpoint key. */
  endpointId: string
}

interface AutoCloseNoticeProps {
  v: Notice
  size: number
}

/** What a gate that closes by itself has to say; an unfinished set-up leads on to its last step. */
export function AutoCloseNotice({ v, size }: AutoCloseNoticeProps) {
  const router = useRouter()
  const { c } = useTheme()
  const row = { flexDirection: useRowDir(), alignItems: 'center', gap: 4, maxWidth: '100%' } as const
  if (!v.noticeKind) return null

  const pending = v.noticeKind === 'pending'
  const color = pending ? c.accent : c.warmInk
  const line = (
    <>
      <Icon name={pending ? 'key-outline' : 'alert-circle-outline'} size={size} color={color} />
      <AppText
        variant="caption"
        weight="semi"
        color={color}
        style={{ flexShrink: 1, fontSize: size, lineHeight: size + 4 }}
      >
        {v.noticeText}
      </AppText>
    </>
  )
  if (!pending) return <View style={row}>{line}</View>
  return (
    <PressableScale
      role="button"
      aria-label={v.noticeText}
      hitSlop={14}
      onPress={() =>
        router.push(`/(app)/door-auto-close?step=handoff&door=${encodeURIComponent(v.endpointId)}`)
      }
      style={row}
    >
      {line}
    </PressableScale>
  )
}
