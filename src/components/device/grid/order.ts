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
  return keys.map((_, position) => keys[positions.indexOf(position)]).filter(key => key !== undefined)
}

/** The order with one item a step earlier or later; none at the end of the list. */
export function nudged(order: string[], key: string, step: -1 | 1): string[] | undefined {
  const from = order.indexOf(key)
  const to = from + step
  if (from < 0 || to < 0 || to >= order.length) return undefined
  const rest = order.filter(other => other !== key)
  return [...rest.slice(0, to), key, ...rest.slice(to)]
}

const sameList = (a: string[], b: string[]) => a.length === b.length && a.every((key, at) => key === b[at])
const sameSet = (a: string[], b: string[]) => a.length === b.length && a.every(key => b.includes(key))

/** The order in which items are laid out, beside the order asked for. */
export interface LaidOut {
  keys: string[]
  order: string[]
}

/** While the same items are arranged, they stay where they are laid out. */
export function laidOutAgain(last: LaidOut, order: string[], arranging: boolean): LaidOut {
  if (sameList(last.order, order)) return last
  return { keys: arranging && sameSet(last.keys, order) ? last.keys : order, order }
}
