import { stopwatch } from '@/lib/deadline'

/** The end of a touch may never be told, when what was touched is gone by then. */
const LONGEST_MS = 10_000

let sinceDown: (() => number) | undefined

const begin = () => {
  sinceDown = stopwatch()
}
const end = () => {
  sinceDown = undefined
}

/** For the view around everything that people press on Home: a phone tells of fingers, a browser of mice, too. */
export const touches = {
  onTouchStart: begin,
  onTouchEnd: end,
  onTouchCancel: end,
  onPointerDown: begin,
  onPointerUp: end,
  onPointerCancel: end,
}

export const isTouched = () => sinceDown !== undefined && sinceDown() < LONGEST_MS
