import { useEffect, useState } from 'react'
import { Pressable, StyleSheet, View } from 'react-native'
import Animated, { useAnimatedStyle, useSharedValue, withTiming } from 'react-native-reanimated'
import { useT } from '@/i18n/lookup'
import { pause } from '@/lib/pause'
import { haptics } from '@/platform'
import { useStore } from '@/store/device-store'
import { Icon } from '@/ui/icon'
import { useReduceMotion } from '@/ui/motion'
import { ON_ITS_WAY_MS } from '@/ui/settled'
import { useTheme } from '@/ui/theme'

/** A gate that closes by itself, while it stands open. */
export interface HeldGate {
  moduleId: string
  /** The server's id. */
  endpointId: number
  /** Somebody keeps it open. */
  holding: boolean
}

interface HoldOpenButtonProps extends HeldGate {
  /** Of the symbol. */
  size?: number
  visible?: boolean
  /** In place of the request, for an illustration. */
  onPress?(): void
}

const TOUCH = 44
const FADE_IN_MS = 200
const FADE_OUT_MS = 160
const COLLAPSE_MS = 180

/** Keeps a gate open that would close by itself, and lets it go again. */
export function HoldOpenButton({
  moduleId,
  endpointId,
  holding,
  size = 20,
  visible = true,
  onPress,
}: HoldOpenButtonProps) {
  const { c } = useTheme()
  const { t } = useT()
  const reduced = useReduceMotion()
  const holdAutoClose = useStore(store => store.holdAutoClose)
  const [busy, setBusy] = useState(false)
  const [collapsed, setCollapsed] = useState(!visible)
  if (visible && collapsed) setCollapsed(false)

  const opacity = useSharedValue(visible ? 1 : 0)
  useEffect(() => {
    const duration = visible ? FADE_IN_MS : FADE_OUT_MS
    opacity.set(reduced ? Number(visible) : withTiming(Number(visible), { duration }))
  }, [opacity, visible, reduced])
  useEffect(() => {
    if (visible) return
    const timer = setTimeout(() => setCollapsed(true), reduced ? 0 : COLLAPSE_MS)
    return () => clearTimeout(timer)
  }, [visible, reduced])

  const press = async () => {
    if (busy) return
    haptics.selection()
    if (onPress) return onPress()
    setBusy(true)
    // The second of two quick taps would let the gate close again.
    await Promise.all([holdAutoClose(moduleId, endpointId, !holding), pause(ON_ITS_WAY_MS)])
    setBusy(false)
  }

  const disc = size + 8
  const spare = (TOUCH - disc) / 2
  return (
    <Animated.View
      aria-hidden={!visible}
      style={[
        collapsed ? styles.collapsed : { marginVertical: -spare, marginHorizontal: 2 - spare },
        !visible && styles.untouchable,
        useAnimatedStyle(() => ({ opacity: opacity.get() })),
      ]}
    >
      {!collapsed && (
        <Pressable
          role="button"
          aria-label={t(holding ? 'autoClose.card.resume' : 'autoClose.card.pause')}
          aria-busy={busy}
          aria-selected={holding}
          // While it is busy, it still keeps the finger from the tile below.
          disabled={!visible}
          onPress={press}
          style={({ pressed }) => [styles.touch, { opacity: pressed || busy ? 0.6 : 1 }]}
        >
          <View
            style={[
              styles.disc,
              {
                width: disc,
                height: disc,
                borderRadius: disc / 2,
                backgroundColor: c.accentSoft,
                borderColor: holding ? c.accent : c.accentBorder,
              },
            ]}
          >
            <Icon
              name={holding ? 'play-circle-outline' : 'pause-circle-outline'}
              size={size}
              color={c.accent}
            />
          </View>
        </Pressable>
      )}
    </Animated.View>
  )
}

const NO_GATE: HeldGate = { moduleId: '', endpointId: 0, holding: false }

/** The button while there is a gate to hold. It fades out as it last was. */
export function HoldOpenSlot({ hold, size }: { hold: HeldGate | undefined; size: number }) {
  const [last, setLast] = useState(hold ?? NO_GATE)
  if (hold && hold !== last) setLast(hold)
  return <HoldOpenButton {...(hold ?? last)} size={size} visible={hold !== undefined} />
}

const styles = StyleSheet.create({
  // Out of the line: there even nothing would stand apart from its neighbours.
  collapsed: { position: 'absolute', width: 0, height: 0, overflow: 'hidden' },
  untouchable: { pointerEvents: 'none' },
  touch: { width: TOUCH, height: TOUCH, alignItems: 'center', justifyContent: 'center' },
  disc: { borderWidth: 1, alignItems: 'center', justifyContent: 'center' },
})
