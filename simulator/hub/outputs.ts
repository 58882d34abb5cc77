import { worldTime } from '../clock.ts'
import { boardSignal, type Press } from '../receiver.ts'
import { SCOPE } from '../tables.ts'
import type { Row } from '../thing.ts'
import { code24, isPlain, VERDICT } from './commands.ts'
import { type Ability, can } from './firmware.ts'
import type { Hub } from './index.ts'
import type { Command, Part, Sender } from './part.ts'

/** One movement of an output: what the door did. */
export interface Pulse extends Sender {
  /** 0 the main relay, 1 to 4 remote buttons, 10 and 11 car outputs, 12 the car's radio. */
  opcode: number
  ms: number
  at: number
  radioCode?: number
}

const RELAYS = [0, 10, 11]
const REMOTE_BUTTONS = [1, 2, 3, 4]
const RADIO = 12
/** An output that no hub has. */
const NOWHERE = 127

const NEEDS: Record<number, Ability | undefined> = {
  10: 'auxiliary relay',
  11: 'select strobe',
  12: 'car radio',
}

const NAMES: Record<number, string> = { 0: 'Main relay', 10: 'Second relay', 11: 'Strobe', 12: 'Radio code' }

export const nameOfOutput = (opcode: number) => NAMES[opcode] ?? `Remote button ${opcode}`

const WAYS = { ble: 'over Bluetooth', server: 'over the server', keypad: 'from a keypad' }

export const showPulse = ({ opcode, ms, at, over }: Pulse): Row => ({
  name: new Date(at).toLocaleTimeString('en-GB'),
  says: `${nameOfOutput(opcode)}, ${ms} ms, ${WAYS[over]}`,
})

const within = (value: number, low: number, high: number) => Math.min(Math.max(value, low), high)

/** Relays, remote buttons and the car's radio: what moves doors. */
export class Outputs implements Part {
  readonly #hub: Hub
  readonly #busy = new Set<number>()

  constructor(hub: Hub) {
    this.#hub = hub
  }

  readonly commands: Record<number, (bytes: Uint8Array) => Command | undefined> = {
    ...Object.fromEntries(
      [...RELAYS, ...REMOTE_BUTTONS, RADIO].map(opcode => [
        opcode,
        (bytes: Uint8Array): Command | undefined => {
          const needed = NEEDS[opcode]
          if (needed && !can(this.#hub.firmware, needed)) return undefined
          const movement = opcode === RADIO ? readRadio(bytes) : this.#readPulses(bytes)
          const right = REMOTE_BUTTONS.includes(opcode) ? SCOPE.garage : SCOPE.door
          return movement && { right, run: sender => this.#move(movement, sender) }
        },
      ]),
    ),
    [NOWHERE]: bytes => (isPlain(bytes) ? { right: SCOPE.door, run: () => VERDICT.notAllowed } : undefined),
  }

  #readPulses(bytes: Uint8Array) {
    const isBurst = bytes.length === 9 && can(this.#hub.firmware, 'bursts')
    return isPlain(bytes) && (bytes.length === 6 || isBurst) ? readPulses(bytes) : undefined
  }

  #move({ opcode, pulses, busyMs, radioCode: sentCode }: Movement, sender: Sender) {
    // Another button of a gate in motion may be its "Stop".
    const isBusy = REMOTE_BUTTONS.includes(opcode) ? this.#busy.has(opcode) : this.#busy.size > 0
    if (isBusy) return VERDICT.busy
    this.#busy.add(opcode)
    // A timer, not the time of day: setting the phone's clock moves no relay.
    setTimeout(() => this.#busy.delete(opcode), busyMs)
    const learned = this.#hub.radioButtons.codes.get(opcode)
    const radioCode = learned?.code ?? sentCode
    for (const { ms, after } of pulses)
      this.#hub.pulses.push({
        ...sender,
        opcode,
        ms,
        at: worldTime() + after,
        ...(radioCode && { radioCode }),
      })
    // A button that has learned a code leaves the remote board alone.
    if (learned) this.#hub.sent.emit({ mhz: 433, ...learned, presses: pulses })
    else if (REMOTE_BUTTONS.includes(opcode))
      for (const door of this.#hub.doors) door.receiver?.hear(boardSignal(opcode), pulses)
    return VERDICT.accepted
  }

  restarted() {
    this.#busy.clear()
  }
}

interface Movement {
  opcode: number
  pulses: Press[]
  /** For so long the hub is busy. */
  busyMs: number
  radioCode?: number
}

function readPulses(bytes: Uint8Array): Movement {
  const view = new DataView(bytes.buffer, bytes.byteOffset, bytes.byteLength)
  const opcode = bytes[0]!
  const isRelay = RELAYS.includes(opcode)
  const asked = view.getUint16(1)
  const ms = asked === 0 ? (isRelay ? 1000 : 500) : within(asked, isRelay ? 100 : 300, 15_000)
  const isBurst = bytes.length === 9
  const count = isBurst ? within(bytes[6]!, 1, 10) : 1
  const gap = isBurst ? within(view.getUint16(7) || 500, 50, 5000) : 500
  const length = count * ms + (count - 1) * gap + (opcode === 11 ? 200 : 100)
  return {
    opcode,
    pulses: Array.from({ length: count }, (_, i) => ({ ms, after: i * (ms + gap) })),
    busyMs: isRelay ? length : Math.max(2000, length),
  }
}

function readRadio(bytes: Uint8Array): Movement | undefined {
  if (bytes.length !== 9) return undefined
  const period = (bytes[1]! << 8) | bytes[2]! || 350
  const ms = Math.round(((bytes[3] || 10) * 128 * period) / 1000)
  return { opcode: RADIO, pulses: [{ ms, after: 0 }], busyMs: ms + 300, radioCode: code24(bytes) }
}
