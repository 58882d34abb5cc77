import { deadlineIn } from '@/lib/deadline'

/** The end of a touch may never be told, when what was touched is gone by then. */
const LONGEST_MS = 10_000
/** A phone cancels the touch when a hold is complete or a scroll begins: the finger is still down, and its end isn't told. */
const AFTER_CANCEL_MS = 3000

let isOver = () => true

const begin = () => {
  isOver = deadlineIn(LONGEST_MS)
}
const cancel = () => {
  isOver = deadlineIn(AFTER_CANCEL_MS)
}
const end = () => {
  isOver = () => true
}

/** For the view around everything that people press on Home: a phone tells of fingers, a browser of mice, too. */
export const touches = {
  onTouchStart: begin,
  onTouchEnd: end,
  onTouchCancel: cancel,
  onPointerDown: begin,
  onPointerUp: end,
  onPointerCancel: end,
}

export const isTouched = () => !isOver()
