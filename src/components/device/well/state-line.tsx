import type { ReactNode } from 'react'
import { ActivityIndicator, View, type ViewStyle } from 'react-native'
import { useRowDir, useT } from '@/i18n/i18n'
import { ReachBadge } from '@/ui/glass'
import { useTheme } from '@/ui/theme'
import { AppText } from '@/ui/ui'
import { AutoCloseNotice, type Notice } from './auto-close-notice'

/** What the line reads of a tile. */
export interface TileState extends Notice {
  /** Empty when no sensor tells. */
  state: string
  stateColor: string
  /** A door reading is on its way. */
  checking: boolean
  /** Shown when there is no state and the hub is out of reach; may be empty. */
  lastOpened: string
  reach?: 'online' | 'near'
  /** Set while a gate that closes by itself stands open. */
  hold?: { holding: boolean }
}

interface StateLineProps {
  v: TileState
  /** Font size, from which the other sizes follow. */
  size?: number
  /** How the line and the notice below it stand to each other. */
  align?: ViewStyle['alignItems']
  /** Stands at the end of the line: the button that holds a gate open. */
  children?: ReactNode
}

/** From here on there is room for all that a line can say about a gate that is held open. */
const ROOMY = 13

/** How a hub can be reached, and what its door is doing. */
export function StateLine({ v, size = 12, align = 'center', children }: StateLineProps) {
  const { c } = useTheme()
  const { t } = useT()
  const flexDirection = useRowDir()

  const compactHold = v.hold !== undefined && size < ROOMY
  const text = compactHold && !v.hold?.holding ? t('door.open') : v.state || v.lastOpened
  const reach = compactHold ? undefined : v.reach
  const notice = v.noticeKind && <AutoCloseNotice v={v} size={size} />
  if (!reach && !text && !v.checking && !compactHold) return notice

  const letters = { fontSize: size, lineHeight: size + 4 }
  const line = (
    <View style={{ flexDirection, alignItems: 'center', gap: 5, maxWidth: '100%', minHeight: size + 8 }}>
      {reach && <ReachBadge size={size - 1} via={reach} />}
      {reach && text !== '' && (
        <AppText variant="caption" color={c.textFaint} style={letters} aria-hidden>
          ·
        </AppText>
      )}
      {v.checking && (
        <ActivityIndicator size="small" color={c.textDim} style={{ transform: [{ scale: 0.7 }] }} />
      )}
      {text !== '' && (
        <AppText
          variant="caption"
          weight="semi"
          color={v.state && v.stateColor === c.warmInk ? c.warmInk : c.textDim}
          numberOfLines={1}
          style={[letters, { flexShrink: 1 }]}
        >
          {text}
        </AppText>
      )}
      {children}
    </View>
  )
  if (!notice) return line
  return (
    <View style={{ alignItems: align, maxWidth: '100%' }}>
      {line}
      {notice}
    </View>
  )
}
