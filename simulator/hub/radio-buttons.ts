import { SCOPE } from '../tables.ts'
import type { Row } from '../thing.ts'
import { code24, VERDICT } from './commands.ts'
import { can } from './firmware.ts'
import type { Hub } from './index.ts'
import type { Command, Part } from './part.ts'

const LEARN = 17

/** The radio codes that the remote buttons send. */
export class RadioButtons implements Part {
  readonly #hub: Hub
  /** By button, 1 to 4. */
  readonly codes = new Map<number, { code: number; periodUs: number }>()

  constructor(hub: Hub) {
    this.#hub = hub
  }

  readonly commands = {
    [LEARN]: (bytes: Uint8Array): Command | undefined => {
      const button = bytes[1]!
      const periodUs = (bytes[2]! << 8) | bytes[3]!
      const code = code24(bytes)
      const isValid = code === 0 ? periodUs === 0 : periodUs >= 150 && periodUs <= 800
      if (bytes.length !== 9 || button < 1 || button > 4 || !isValid) return undefined
      if (!can(this.#hub.firmware, 'radio buttons')) return undefined
      return {
        right: SCOPE.settings,
        run: () => {
          if (code) this.codes.set(button, { code, periodUs })
          else this.codes.delete(button)
          return VERDICT.accepted
        },
      }
    },
  }

  rows(): Row[] {
    return [...this.codes].map(([button, { code, periodUs }]) => ({
      name: `Remote button ${button}`,
      says: `sends ${code.toString(16).padStart(6, '0')}, ${periodUs} µs`,
    }))
  }

  info(): Record<string, number> {
    if (!can(this.#hub.firmware, 'radio buttons')) return {}
    return { q: [...this.codes.keys()].reduce((mask, button) => mask | (1 << (button - 1)), 0) }
  }
}
