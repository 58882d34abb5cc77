/**
 * The space bar presses checkboxes and switches. A phone sees to that itself, and only a browser's event has its key
 * here.
 */
export const pressedBySpace = (press: () => void) => ({
  onKeyDown(event: unknown) {
    const { key, repeat } = event as Partial<KeyboardEvent>
    if (key !== ' ') return // Or the page would scroll.
    ;(event as KeyboardEvent).preventDefault()
    if (!repeat) press()
  },
})
