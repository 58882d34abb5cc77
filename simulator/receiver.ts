/** A remote button, as a receiver tells it from others. */
export type RemoteSignal = string

/** What the hub sends when it presses a button of the gate's remote that is wired to it. */
export const boardSignal = (button: number): RemoteSignal => `board ${button}`

/** A remote of its own, or whatever copies its code. */
export const codeSignal = (code: number): RemoteSignal => `code ${code.toString(16)}`

export interface Press {
  ms: number
  /** Since the first one, in ms. */
  after: number
}

const LEARN_MS = 10_000

/** Two presses of half a second with a second between them: nobody opens a gate like that. */
const isPattern = ([first, second, ...more]: Press[]) =>
  first?.ms === 500 && second?.ms === 500 && second.after === 1500 && more.length === 0

/** The box beside a gate's motor that hears remote buttons and obeys those that it has learned. */
export class Receiver {
  /** What each button makes the motor do: "open", "close", "toggle" or "stop". */
  readonly known: Map<RemoteSignal, string>
  readonly #drive: (does: string) => void
  #learning: ReturnType<typeof setTimeout> | undefined

  constructor(buttons: Record<number, string>, drive: (does: string) => void) {
    this.known = new Map(Object.entries(buttons).map(([button, does]) => [boardSignal(Number(button)), does]))
    this.#drive = drive
  }

  /** Its lamp is lit meanwhile. */
  get isLearning() {
    return this.#learning !== undefined
  }

  /** Somebody has pressed its learn button. */
  learn() {
    this.#stopLearning()
    this.#learning = setTimeout(() => this.#stopLearning(), LEARN_MS)
  }

  #stopLearning() {
    clearTimeout(this.#learning)
    this.#learning = undefined
  }

  hear(signal: RemoteSignal, presses: Press[]) {
    if (this.isLearning) {
      if (!isPattern(presses)) return
      this.known.set(signal, this.known.get(signal) ?? 'toggle')
      this.#stopLearning()
      return
    }
    const does = this.known.get(signal)
    if (!does) return
    const [, ...later] = presses
    this.#drive(does)
    for (const { after } of later) setTimeout(() => this.#drive(does), after)
  }
}
