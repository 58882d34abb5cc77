import { keepAwake } from '@/platform'

/** One try of a long job, such as an update. What it still brings after its end changes nothing. */
export class Run {
  readonly #abort = new AbortController()
  #awake?: string
  readonly signal = this.#abort.signal
  /** When it last came a step further. */
  progressAt = Date.now()

  get isCurrent() {
    return !this.signal.aborted
  }
  /** Answers whether the run still counts, and notes that it has come one step further. */
  goesOn() {
    this.progressAt = Date.now()
    return this.isCurrent
  }
  /** Until the end of the run the screen stays on. Each kind of job has a tag of its own. */
  keepAwake(tag: string) {
    if (!this.isCurrent) return
    this.#awake = tag
    void keepAwake.activate(tag).catch(() => {})
  }
  end() {
    if (!this.isCurrent) return
    this.#abort.abort()
    if (this.#awake) void keepAwake.deactivate(this.#awake).catch(() => {})
  }
}
