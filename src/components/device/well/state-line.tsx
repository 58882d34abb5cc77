import { useState } from 'react'
import { ActivityIndicator, View, type ViewStyle } from 'react-native'
import { useRowDir } from '@/i18n/direction'
import { useT } from '@/i18n/lookup'
import { AppText } from '@/ui/app-text'
import { ReachBadge } from '@/ui/badges'
import { useTheme } from '@/ui/theme'
import { type HeldGate, HoldOpenSlot } from '../hold-open/HoldOpenButton'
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
  hold?: HeldGate
}

interface StateLineProps {
  v: TileState
  /** Font size, from which the other sizes follow. */
  size?: number
  /** How the line and the notice below it stand to each other. */
  align?: ViewStyle['alignItems']
}

/** From here on there is room for all that a line can say about a gate that is held open. */
const ROOMY = 13

const GAP = 5
/** Between the badge and the text; a dot stands in the middle. */
const DOT_ROOM = 14

/** How a hub can be reached, and what its door is doing. */
export function StateLine({ v, size = 12, align = 'center' }: StateLineProps) {
  const { c } = useTheme()
  const { t, isRTL } = useT()
  const flexDirection = useRowDir()
  /** In a narrow tile or with large letters the state stands below the badge. */
  const [wrapped, setWrapped] = useState(false)

  const compactHold = v.hold !== undefined && size < ROOMY
  const text = compactHold && !v.hold?.holding ? t('door.open') : v.state || v.lastOpened
  const reach = compactHold ? undefined : v.reach
  const notice = v.noticeKind && <AutoCloseNotice v={v} size={size} />
  if (!reach && !text && !v.checking && !compactHold) return notice

  const letters = { fontSize: size, lineHeight: size + 4 }
  const centred = align === 'center'
  const before = isRTL ? 'right' : 'left'
  const line = (
    <View
      style={{
        flexDirection,
        // What follows in a moment is shorter: with a second line until then, all doors below would move.
        flexWrap: v.checking ? 'nowrap' : 'wrap',
        alignItems: 'center',
        justifyContent: centred ? 'center' : 'flex-start',
        columnGap: text ? DOT_ROOM : 0,
        maxWidth: '100%',
        minHeight: size + 8,
      }}
    >
      {reach && <ReachBadge size={size - 1} via={reach} />}
      <View
        onLayout={({ nativeEvent }) => setWrapped(nativeEvent.layout.y >= size)}
        style={{ flexDirection, alignItems: 'center', gap: GAP, flexShrink: 1 }}
      >
        {reach && text !== '' && !wrapped && (
          <AppText
            variant="caption"
            color={c.textFaint}
            center
            style={[letters, { position: 'absolute', width: DOT_ROOM, [before]: -DOT_ROOM }]}
            aria-hidden
          >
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
            center={centred}
            numberOfLines={v.checking ? 1 : undefined}
            style={[letters, { flexShrink: 1 }]}
          >
            {text}
          </AppText>
        )}
        <HoldOpenSlot hold={v.hold} size={Math.round(size + 7)} />
      </View>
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
