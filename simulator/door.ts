import { Signal } from './signal.ts'
import type { Row } from './thing.ts'

/** A gate has left its stop at once and needs a while to get back to it. */
const OPENS_MS = 1000
const CLOSES_MS = 8000

/**
 * A door, gate or window of the house. A hand moves it at any time, and a motor when an output of its hub is pressed.
 * The hub doesn't know how it stands, unless its sensor sits there.
 */
export class Door {
  readonly name: string
  /** What each output of the hub makes the motor do: "open", "close", "toggle" or "stop". A lock only lets go. */
  readonly motor: Record<number, string>
  readonly moved = new Signal()
  #isOpen = false
  #movement: ReturnType<typeof setTimeout> | undefined

  constructor(name: string, motor: Record<number, string> = {}) {
    this.name = name
    this.motor = motor
  }

  get isOpen() {
    return this.#isOpen
  }

  set isOpen(open: boolean) {
    if (open === this.#isOpen) return
    this.#isOpen = open
    this.moved.emit()
  }

  press(output: number) {
    const does = this.motor[output]
    if (!does) return
    clearTimeout(this.#movement)
    if (!['open', 'close', 'toggle'].includes(does)) return
    const open = does === 'toggle' ? !this.#isOpen : does === 'open'
    this.#movement = setTimeout(
      () => {
        this.isOpen = open
      },
      open ? OPENS_MS : CLOSES_MS,
    )
  }

  rows(): Row[] {
    const use = (open: boolean) => {
      this.isOpen = open
    }
    return [{ name: this.name, controls: [{ label: 'Open', value: this.#isOpen, use }] }]
  }
}
