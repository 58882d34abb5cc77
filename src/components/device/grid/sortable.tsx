import { type ReactNode, useEffect, useRef, useState } from 'react'
import { type StyleProp, StyleSheet, type ViewStyle } from 'react-native'
import Animated, {
  measure,
  type SharedValue,
  useAnimatedRef,
  useAnimatedStyle,
  useFrameCallback,
  useSharedValue,
  withTiming,
} from 'react-native-reanimated'
import { inDigits } from '@/i18n/digits'
import { useT } from '@/i18n/lookup'
import { screenReader } from '@/platform'
import { useMirroredRow } from '@/ui/mirrored-row'
import { useTheme } from '@/ui/theme'
import { type Frame, inOrder, laidOutAgain, NONE, nudged } from './order'
import { SortableItem } from './sortable-item'

interface SortableProps<Item> {
  items: Item[]
  keyOf(item: Item): string
  nameOf(item: Item): string
  /** Items lift after a short hold, and take no other touches. */
  arranging: boolean
  /** An item was lifted; outside arrange mode the moment to turn it on. The same drag goes on. */
  onLift(): void
  /** The keys of all items after a drop or a step, the first one first. */
  onReorder(keys: string[]): void
  /** The items stand in one column. */
  vertical?: boolean
  style?: StyleProp<ViewStyle>
  itemStyle?: StyleProp<ViewStyle>
  /** `index` stays with the item while it moves. */
  renderItem(item: Item, index: number): ReactNode
}

/**
 * Lays items out, and lets a held one be dragged to another place. While the same items are arranged, each keeps its
 * place in the layout, and a new order only moves them by transforms. They are equally high then; at other times one
 * would cover the next.
 */
export function Sortable<Item>({
  items,
  keyOf,
  nameOf,
  arranging,
  onLift,
  onReorder,
  vertical = false,
  style,
  itemStyle,
  renderItem,
}: SortableProps<Item>) {
  const { lang } = useT()
  const order = items.map(keyOf)
  const [last, setLast] = useState({ keys: order, order })
  const laidOut = laidOutAgain(last, order, arranging)
  if (laidOut !== last) setLast(laidOut)
  const { keys } = laidOut

  const slots = useSharedValue<(Frame | undefined)[]>([])
  const positions = useSharedValue(keys.map(key => order.indexOf(key)))
  const active = useSharedValue(NONE)
  const present = useRef(keys)

  const container = useAnimatedRef<Animated.View>()
  const liftedAt = useSharedValue(0)
  const pushed = useSharedValue(0)
  const follow = useFrameCallback(() => {
    pushed.set((measure(container)?.pageY ?? 0) - liftedAt.get())
  }, false)

  useEffect(() => {
    const { keys, order } = laidOut
    positions.set(keys.map(key => order.indexOf(key)))
    if (present.current === keys) return
    // An item came or went: what was being dragged may be another one now.
    present.current = keys
    active.set(NONE)
    follow.setActive(false)
    slots.modify(frames => {
      'worklet'
      frames.length = Math.min(frames.length, keys.length)
      return frames
    })
  }, [laidOut, positions, active, slots, follow])

  const lift = () => {
    follow.setActive(true)
    onLift()
  }
  const drop = (dropped: number[]) => {
    follow.setActive(false)
    // The items may have changed while the order was on its way here.
    if (present.current === keys) onReorder(inOrder(keys, dropped))
  }
  const nudge = (item: Item, step: -1 | 1) => {
    const key = keyOf(item)
    const moved = nudged(order, key, step)
    if (!moved) return
    onReorder(moved)
    screenReader.say(`${nameOf(item)}, ${inDigits(moved.indexOf(key) + 1, lang)}`)
  }

  const { rowStyle, inRow } = useMirroredRow()
  const byKey = new Map(items.map(item => [keyOf(item), item]))
  const sorted = (
    <>
      {arranging && <Target slots={slots} positions={positions} active={active} vertical={vertical} />}
      {keys.map((key, index) => {
        const item = byKey.get(key)
        return (
          item !== undefined && (
            <SortableItem
              key={key}
              name={nameOf(item)}
              index={index}
              arranging={arranging}
              slots={slots}
              positions={positions}
              active={active}
              container={container}
              liftedAt={liftedAt}
              pushed={pushed}
              vertical={vertical}
              onLift={lift}
              onDrop={drop}
              onNudge={step => nudge(item, step)}
              style={itemStyle}
            >
              {renderItem(item, index)}
            </SortableItem>
          )
        )
      })}
    </>
  )
  const placed = [style, arranging && styles.above]
  return (
    <Animated.View ref={container} style={vertical ? placed : rowStyle(placed)}>
      {vertical ? sorted : inRow(sorted)}
    </Animated.View>
  )
}

interface TargetProps {
  slots: SharedValue<(Frame | undefined)[]>
  positions: SharedValue<number[]>
  active: SharedValue<number>
  vertical: boolean
}

/** Marks the place that the lifted item would take. */
function Target({ slots, positions, active, vertical }: TargetProps) {
  const { c } = useTheme()
  const style = useAnimatedStyle(() => {
    const frame = slots.get()[positions.get()[active.get()] ?? NONE]
    return {
      opacity: withTiming(frame ? 1 : 0, { duration: 140 }),
      left: frame?.x ?? 0,
      top: frame?.y ?? 0,
      width: frame?.width ?? 0,
      height: frame?.height ?? 0,
    }
  })
  return (
    <Animated.View
      style={[
        {
          position: 'absolute',
          pointerEvents: 'none',
          borderRadius: vertical ? 14 : 22,
          borderWidth: 1,
          borderColor: c.accentBorder,
          backgroundColor: c.accentSoft,
        },
        style,
      ]}
    />
  )
}

/** A lifted item may be taken over what follows its container. */
const styles = StyleSheet.create({ above: { zIndex: 1 } })
