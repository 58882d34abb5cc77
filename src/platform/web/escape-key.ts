/** Hears the Escape key, unless it closes one of the browser's own dialogs. */
export function onEscape(listener: () => void) {
  const hear = (event: KeyboardEvent) => {
    if (event.key !== 'Escape' || document.querySelector('dialog[open]')) return
    event.stopPropagation()
    listener()
  }
  window.addEventListener('keydown', hear)
  // A text field lets no key out, so it is asked on the way in.
  window.addEventListener('keydown', event => event.target instanceof HTMLInputElement && hear(event), true)
}
