import { MINUTE_MS } from '@/lib/time'

/** Who was near a door, or opened it, so short a time ago is still there and doesn't arrive. */
export const VISIT_MS = 5 * MINUTE_MS
/** Signals waver, also beside the hub: one that is far stays weak for so long. */
const FAR_MS = 3000

/** Remembers at which hubs, by module id, somebody is already. Who is there doesn't arrive. */
export class Visits {
  /** When they were last near. */
  readonly #nearAt = new Map<string, number>()
  /**
   * Hubs beside which they may stand to set them up, or how doors open, with the time since when these sound far. That is
   * no arrival, until they surely are.
   */
  readonly #setUpBeside = new Map<string, number | undefined>()

  has(id: string): boolean {
    return this.#nearAt.has(id)
  }

  begin(id: string, now: number) {
    this.#nearAt.set(id, now)
  }

  setUp(id: string, now: number) {
    if (this.has(id)) this.begin(id, now)
    else this.#setUpBeside.set(id, undefined)
  }

  hear(id: string, isNear: boolean, now: number) {
    const isSetUp = this.#setUpBeside.has(id)
    if (isNear) {
      if (isSetUp) this.#setUpBeside.set(id, undefined)
      // A hub that is heard near at once after a silence had lost its power: nobody has come to it.
      if (isSetUp || this.has(id)) this.begin(id, now)
    } else if (isSetUp) {
      const farSince = this.#setUpBeside.get(id) ?? now
      this.#setUpBeside.set(id, farSince)
      if (Math.abs(now - farSince) < FAR_MS) return
      this.#setUpBeside.delete(id)
      this.#nearAt.delete(id)
    } else this.#endOld(id, now)
  }

  /** Out of sight the app hears nothing. */
  leaveApp() {
    this.#setUpBeside.clear()
  }

  returnToApp(now: number) {
    for (const id of this.#nearAt.keys()) this.#endOld(id, now)
  }

  #endOld(id: string, now: number) {
    if (Math.abs(now - (this.#nearAt.get(id) ?? now)) >= VISIT_MS) this.#nearAt.delete(id)
  }
}
