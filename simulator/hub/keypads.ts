import { can } from './firmware.ts'
import type { Hub } from './index.ts'
import type { Part } from './part.ts'

/** The keypads that may open the hub's door, and what was typed on them. */
export class Keypads implements Part {
  readonly #hub: Hub
  tableVersion = 0
  /** The number of the newest record in the log. */
  logHead = 0
  isLockedOut = false
  isLogOff = false

  constructor(hub: Hub) {
    this.#hub = hub
  }

  info(): Record<string, string> {
    if (!can(this.#hub.firmware, 'keypads')) return {}
    const flags =
      Number(this.#hub.clockOffset !== null) | (Number(this.isLockedOut) << 1) | (Number(this.isLogOff) << 2)
    return { k: [this.tableVersion, this.logHead, flags].join('.') }
  }
}
