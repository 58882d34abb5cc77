/** The index of no item: none is lifted. */
export const NONE = -1

/** Where an item is laid out in its container, before any transform. */
export interface Frame {
  x: number
  y: number
  width: number
  height: number
}

/** The slot whose middle is nearest to a point; slots without a frame don't count. */
export function nearestSlot(slots: (Frame | undefined)[], x: number, y: number): number | undefined {
  'worklet'
  let nearest: number | undefined
  let least = Number.POSITIVE_INFINITY
  for (let at = 0; at < slots.length; at++) {
    const slot = slots[at]
    if (!slot) continue
    const distance = (slot.x + slot.width / 2 - x) ** 2 + (slot.y + slot.height / 2 - y) ** 2
    if (distance < least) {
      nearest = at
      least = distance
    }
  }
  return nearest
}

/** Positions by item after one of them has moved as in a list: those between make room. */
export function moveTo(positions: number[], item: number, target: number): number[] {
  'worklet'
  const from = positions[item] ?? target
  return positions.map((position, at) => {
    if (at === item) return target
    if (position > from && position <= target) return position - 1
    if (position < from && position >= target) return position + 1
    return position
  })
}

export function inOrder(keys: string[], positions: number[]): string[] {
  return keys.toSorted((a, b) => (positions[keys.indexOf(a)] ?? 0) - (positions[keys.indexOf(b)] ?? 0))
}

/** The order with one item a step earlier or later; none at the end of the list. */
export function nudged(order: string[], key: string, step: -1 | 1): string[] | undefined {
  const from = order.indexOf(key)
  const to = from + step
  return from < 0 || to < 0 || to >= order.length ? undefined : order.toSpliced(from, 1).toSpliced(to, 0, key)
}

export const sameList = (a: string[], b: string[]) =>
  a.length === b.length && a.every((key, at) => key === b[at])
