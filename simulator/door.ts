import { Receiver } from './receiver.ts'
import { Signal } from './signal.ts'
import type { Row } from './thing.ts'

/** A gate has left its stop at once and needs a while to get back to it. */
const OPENS_MS = 1000
const CLOSES_MS = 8000

/**
 * A door, gate or window of the house. A hand moves it at any time, and a gate's motor when its receiver says so.
 * The hub doesn't know how it stands, unless its sensor sits there.
 */
export class Door {
  readonly name: string
  /** Only at a gate: an electric lock just lets the door go. */
  readonly receiver: Receiver | undefined
  readonly moved = new Signal()
  #isOpen = false
  #movement: ReturnType<typeof setTimeout> | undefined

  /** `buttons` makes it a gate: what the hub's remote buttons do that its receiver knows from the start. */
  constructor(name: string, buttons?: Record<number, string>) {
    this.name = name
    this.receiver = buttons && new Receiver(buttons, does => this.#drive(does))
  }

  get isOpen() {
    return this.#isOpen
  }

  set isOpen(open: boolean) {
    if (open === this.#isOpen) return
    this.#isOpen = open
    this.moved.emit()
  }

  #drive(does: string) {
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
    const { receiver } = this
    return [
      {
        name: this.name,
        controls: [{ label: 'Open', value: this.#isOpen, use }],
      },
      ...(receiver
        ? [
            {
              name: `${this.name}’s receiver`,
              says: receiver.isLearning ? 'lamp on: it learns' : 'lamp off',
              controls: [{ label: 'Learn', use: () => receiver.learn() }],
            },
          ]
        : []),
    ]
  }
}
