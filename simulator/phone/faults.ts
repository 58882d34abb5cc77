/**
 * What can go wrong with one step that the app asks of the phone, and whether it took effect before or after:
 * "drop after" on a write means that the hub took the value and the link was lost before the answer.
 */
export type Fault = `${(typeof KINDS)[number]} ${'before' | 'after'}`

const KINDS = ['fail', 'hang', 'late', 'drop', 'bluetooth off'] as const

/** All of them, for tests that try each. */
export const FAULTS: Fault[] = KINDS.flatMap((kind): Fault[] => [`${kind} before`, `${kind} after`])

/**
 * A step is named as in the app's own errors. Reads and writes carry the four digits that tell the
 * characteristic: "read 0002" is a hub's nonce, "write 0003" an unlock payload, "read 0006" its verdict.
 */
export type Step =
  | 'permissions'
  | 'location'
  | 'adapter state'
  | 'scan'
  | 'connect'
  | 'priority'
  | 'discover'
  | 'mtu'
  | 'characteristics'
  | `read ${string}`
  | `write ${string}`
  | `notify ${string}`
  | 'rssi'
  | 'disconnect'
  | 'generate key'
  | 'public key'
  | 'sign'
  | 'open url'
  | 'look for bundle'
  | 'fetch bundle'
  | 'storage'
  | 'push token'
  | 'position'
  | 'networks'

export interface FaultOptions {
  /** Strikes so many steps in a row; 1 unless given. */
  times?: number
  /** Lets so many steps of that name pass first. */
  skip?: number
  /** How late "late" is; 20 s unless given, longer than the app waits for any step. */
  ms?: number
  /** What a failed step rejects with. */
  error?: Error
}

interface Planned extends Required<Omit<FaultOptions, 'error'>> {
  step: Step
  fault: Fault
  error?: Error
}

/** So long a phone takes a link for open over which nothing comes any more. */
const SILENCE_MS = 5000
const OVER_LINK = /^(read|write|notify|priority|discover|mtu|rssi)/

/** Faults that wait for their step. */
export class Faults {
  #planned: Planned[] = []
  /** Every step that the app took, oldest first. A test empties it to see what comes next. */
  readonly taken: Step[] = []

  constructor(private readonly cutLinks: (bluetoothOff: boolean) => void) {}

  add(step: Step, fault: Fault, { times = 1, skip = 0, ms = 20_000, error }: FaultOptions = {}) {
    this.#planned.push({ step, fault, times, skip, ms, error })
  }

  clear() {
    this.#planned = []
  }

  /** Runs a step, or lets it go wrong as planned. */
  async around<T>(step: Step, run: () => T | Promise<T>): Promise<T> {
    this.taken.push(step)
    const plan = this.#take(step)
    if (!plan) return run()
    const before = plan.fault.endsWith('before')
    const result = before ? undefined : await run()
    await this.#strike(plan)
    return before ? run() : (result as T)
  }

  #take(step: Step) {
    const plan = this.#planned.find(planned => planned.step === step)
    if (!plan) return undefined
    if (plan.skip > 0) {
      plan.skip--
      return undefined
    }
    if (--plan.times === 0) this.#planned.splice(this.#planned.indexOf(plan), 1)
    return plan
  }

  /** Comes back only when the step may still give its answer. */
  async #strike({ step, fault, ms, error }: Planned) {
    const kind = fault.slice(0, fault.lastIndexOf(' '))
    if (kind === 'late') return new Promise<void>(resolve => setTimeout(resolve, ms))
    if (kind === 'hang') {
      if (OVER_LINK.test(step)) setTimeout(() => this.cutLinks(false), SILENCE_MS)
      return new Promise<never>(() => {})
    }
    if (kind === 'fail') throw error ?? new Error(`${step} failed`)
    this.cutLinks(kind === 'bluetooth off')
  }
}
