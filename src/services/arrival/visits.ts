import { stopwatch } from '@/lib/deadline'
import { savedRecord } from '@/lib/saved-record'
import { MINUTE_MS } from '@/lib/time'
import { waitWithin } from '@/lib/wait-within'
import { numbersByKey } from '@/store/device/base/saved-maps'

/** Whoever was near a door, or opened it, so short a time ago is still there and doesn't arrive. */
export const VISIT_MS = 5 * MINUTE_MS
/** Signals waver, also beside the hub: one that is far stays weak for so long. */
const FAR_MS = 3000

const saved = savedRecord('zemi-visits', numbersByKey)
/**
 * The hubs beside which somebody was in the last run of the app, by module id, with the time when it was last on the
 * screen: nobody arrives because the app has started anew. It outlives a sign-out, too: the phone is still there.
 */
let left: Record<string, number> = {}

/** Stands for every hub, where the phone can't tell beside which somebody was. */
const ANY = '*'
/** A full phone tells so soon that it can't keep something. A slow one needn't hold up the start of the app. */
const FULL_MS = 300

export async function restoreVisits(): Promise<void> {
  left = { [ANY]: Date.now() }
  const stored = (await saved.read()) ?? {}
  // A full phone still tells of an earlier visit.
  await waitWithin(saved.write(stored), FULL_MS)
  left = stored
}

/**
 * Remembers at which hubs, by module id, somebody is already. Whoever is there doesn't arrive, however weak the hub
 * sounds from the next room: they may have gone only after a while away from the app.
 */
export class Visits {
  readonly #here = new Set(Object.keys(left))
  /** Hubs whose door didn't open for somebody who is there. */
  readonly #failed = new Set<string>()
  /**
   * Hubs beside which they may stand to set them up, or how doors open, with the time since when these sound far. One that
   * has not been heard near by then was set up from elsewhere.
   */
  readonly #setUpBeside = new Map<string, number | undefined>()
  #away?: () => number = () => Math.abs(Date.now() - Math.max(...Object.values(left)))
  #notedAt = 0

  has(id: string): boolean {
    return this.#here.has(id) || this.#here.has(ANY)
  }

  begin(id: string) {
    this.#here.add(id)
    this.#setUpBeside.delete(id)
    // The next signal notes it: the app may start anew at any time.
    this.#notedAt = 0
  }

  hasFailed(id: string): boolean {
    return this.#failed.has(id)
  }

  fail(id: string) {
    this.#failed.add(id)
  }

  setUp(id: string) {
    if (!this.has(id)) this.#setUpBeside.set(id, undefined)
  }

  hear(id: string, isNear: boolean, now: number) {
    // Now and then, not only when the app is left: it may crash.
    if (!this.#away && Math.abs(now - this.#notedAt) >= MINUTE_MS) this.#note(now)
    if (!this.#setUpBeside.has(id)) return
    if (isNear) return this.begin(id)
    const farSince = this.#setUpBeside.get(id) ?? now
    this.#setUpBeside.set(id, farSince)
    if (Math.abs(now - farSince) >= FAR_MS) this.#setUpBeside.delete(id)
  }

  /** Out of sight the app hears nothing. */
  leaveApp() {
    this.#setUpBeside.clear()
    if (this.#away) return
    this.#away = stopwatch()
    this.#note(Date.now())
  }

  returnToApp() {
    if (this.#away && this.#away() >= VISIT_MS) {
      this.#here.clear()
      this.#failed.clear()
    }
    this.#away = undefined
  }

  #note(now: number) {
    this.#notedAt = now
    left = Object.fromEntries(Array.from(this.#here, id => [id, now]))
    saved.write(left).catch(() => {})
  }
}
