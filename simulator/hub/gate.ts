import type { Hub } from './index.ts'

/** A gate has left its stop at once and needs a while to get back to it. */
const OPENS_MS = 1000
const CLOSES_MS = 8000

/** The gate that the hub's remote buttons drive. It moves by itself, and the hub's sensor sees it. */
export class Gate {
  readonly #hub: Hub
  /** What each remote button does, by opcode: "open", "close", "stop" or "toggle". Others move nothing. */
  buttons: Record<number, string | undefined> = {}
  #movement: ReturnType<typeof setTimeout> | undefined

  constructor(hub: Hub) {
    this.#hub = hub
  }

  press(opcode: number) {
    const button = this.buttons[opcode]
    if (!button) return
    clearTimeout(this.#movement)
    if (!['open', 'close', 'toggle'].includes(button)) return
    const open = button === 'toggle' ? !this.#hub.door.state.open : button === 'open'
    this.#movement = setTimeout(() => this.#hub.setDoor({ open }), open ? OPENS_MS : CLOSES_MS)
  }
}
