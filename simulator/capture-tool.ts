import { worldTime } from './clock.ts'
import { uuid } from './hub/gatt.ts'
import { Peripheral } from './radio.ts'
import { onePress, type RemoteCall } from './remotes.ts'
import type { Signal } from './signal.ts'
import type { Row, Thing } from './thing.ts'

const [EVENT, STATUS, COMMAND] = [uuid('c102'), uuid('c103'), uuid('c104')]

const hex = (code: number) => code.toString(16).padStart(6, '0')

/** Hears gate remotes that are pressed beside it, tells their codes, and sends one when asked. */
export class CaptureTool extends Peripheral {
  readonly id = 'capture-tool'
  readonly name = 'ZEMI-CAP'
  readonly manufacturerData = null
  readonly maxLinks = 1
  override readonly maxMtu = 247
  mhz: 433 | 315 = 433
  /** Hears, but tells nothing. */
  isSilent = false
  lastAct: Thing['lastAct']
  readonly #air: Signal<RemoteCall>
  #heard = 0
  #isSending = false

  constructor(air: Signal<RemoteCall>) {
    super('C0:DC:00:00:00:01')
    this.#air = air
    air.subscribe(call => this.#hear(call))
  }

  /** Tells a text, sound or not. */
  say(text: string, characteristic = EVENT) {
    if (this.isSilent) return
    this.notified.emit({ characteristic, value: new TextEncoder().encode(text) })
  }

  #hear({ mhz, code, periodUs }: RemoteCall) {
    if (this.#isSending) return
    this.lastAct = { what: 'Heard a remote', at: worldTime(), ms: 500 }
    const signal = { mhz: this.#band, rssi: -48 }
    // On the other band a remote is no more than noise.
    if (code === undefined || mhz !== this.mhz)
      this.say(JSON.stringify({ e: 'non_ev1527', ...signal, edges: 66 }))
    else this.say(JSON.stringify({ e: 'code', code: hex(code), t: periodUs, ...signal, seq: ++this.#heard }))
  }

  get #band() {
    return this.mhz === 433 ? 433.92 : 315
  }

  #status = () =>
    JSON.stringify({ e: 'status', ok: true, ver: 3, mhz: this.#band, rssi: -90, name: this.name })

  get services() {
    return {
      [uuid('c101')]: {
        [EVENT]: { notifies: true },
        [STATUS]: { notifies: true, read: () => new TextEncoder().encode(this.#status()) },
        [COMMAND]: { bulk: true, write: (value: Uint8Array) => this.#obey(new TextDecoder().decode(value)) },
      },
    }
  }

  #obey(command: string) {
    const [what, first = '', t, frames] = command.split(' ')
    if (what === 'band' && (first === '433' || first === '315')) {
      this.mhz = first === '433' ? 433 : 315
      this.say(this.#status(), STATUS)
    } else if (what === 'send') {
      this.#isSending = true
      this.#air.emit({
        mhz: this.mhz,
        code: Number.parseInt(first, 16),
        periodUs: Number(t),
        presses: onePress,
      })
      this.#isSending = false
      this.say(
        JSON.stringify({ e: 'sent', code: first, t: Number(t), mhz: this.#band, frames: Number(frames) }),
      )
    } else this.say(JSON.stringify({ e: 'err', msg: 'unknown command' }))
  }

  /** Its battery falls out for a moment. */
  cutPower() {
    const { rssi } = this
    this.rssi = null
    this.rssi = rssi
  }

  override rows(): Row[] {
    const silence = (on: boolean) => {
      this.isSilent = on
    }
    return [
      { name: 'Band', says: `${this.#band} MHz` },
      {
        name: 'Power',
        controls: [
          { label: 'Restart', use: () => this.cutPower() },
          { label: 'Tells nothing', value: this.isSilent, use: silence },
        ],
      },
    ]
  }
}
