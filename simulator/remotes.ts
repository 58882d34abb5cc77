import { worldTime } from './clock.ts'
import { codeSignal, type Press, type Receiver } from './receiver.ts'
import type { Signal } from './signal.ts'
import type { Thing } from './thing.ts'

/** What goes through the air when somebody presses a gate's remote, or something sends its code. */
export interface RemoteCall {
  mhz: 433 | 315
  /** 24 bits; none for a remote whose code is another one each time. */
  code?: number
  periodUs: number
  presses: Press[]
}

export const onePress: Press[] = [{ ms: 500, after: 0 }]

const KINDS = {
  '433 MHz': { mhz: 433, code: 0x5a3c00, periodUs: 340 },
  '315 MHz': { mhz: 315, code: 0x91e700, periodUs: 420 },
  'Changing code': { mhz: 433, code: undefined, periodUs: 400 },
} as const

export type RemoteKind = keyof typeof KINDS

const BUTTONS = { A: 1, B: 2, C: 4, D: 8 }
export type RemoteButton = keyof typeof BUTTONS

export const codeOfRemote = (kind: RemoteKind, button: RemoteButton) =>
  (KINDS[kind].code ?? 0) | BUTTONS[button]

/** Remotes with four buttons each. Button A of the first one belongs to the gate. */
export class GateRemotes implements Thing {
  readonly id = 'remotes'
  readonly name = 'Gate remotes'
  lastAct: Thing['lastAct']
  readonly #air: Signal<RemoteCall>

  constructor(air: Signal<RemoteCall>, gate?: Receiver) {
    this.#air = air
    gate?.known.set(codeSignal(codeOfRemote('433 MHz', 'A')), 'toggle')
  }

  press(kind: RemoteKind, button: RemoteButton) {
    const { mhz, periodUs, code } = KINDS[kind]
    this.lastAct = { what: `${kind}, ${button}`, at: worldTime(), ms: 500 }
    const sent = code === undefined ? undefined : codeOfRemote(kind, button)
    this.#air.emit({ mhz, periodUs, code: sent, presses: onePress })
  }

  rows() {
    return (Object.keys(KINDS) as RemoteKind[]).map(kind => ({
      name: kind,
      controls: (Object.keys(BUTTONS) as RemoteButton[]).map(button => ({
        label: button,
        use: () => this.press(kind, button),
      })),
    }))
  }
}
