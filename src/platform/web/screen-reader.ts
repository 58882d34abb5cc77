import type { ScreenReader } from '../contract'

export const screenReader: ScreenReader = {
  moveTo(view) {
    const element = view as unknown as HTMLElement
    // A field that took the focus by itself keeps it.
    if (!element.contains(document.activeElement)) element.focus({ preventScroll: true })
  },
  // Only what a phone's screen reader does is told this way.
  say() {},
}
