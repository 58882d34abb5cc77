/** Listeners that are told in the order in which they came. */
export class Signal<T = void> {
  readonly #listeners = new Set<{ tell: (value: T) => void }>()

  subscribe = (tell: (value: T) => void) => {
    const entry = { tell }
    this.#listeners.add(entry)
    return () => void this.#listeners.delete(entry)
  }

  emit(value: T) {
    for (const entry of [...this.#listeners]) if (this.#listeners.has(entry)) entry.tell(value)
  }
}
