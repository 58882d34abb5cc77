import type { TableKind } from '../tables.ts'

/** What the server needs of a hub that is connected to it. */
interface ServerHub {
  readonly isOnline: boolean
  /** 0 when it never named one. */
  readonly firmware: number
  readonly list: {
    readonly version: number
    readonly format: number
    readonly keys: ReadonlyMap<string, number>
  }
  readonly hours: { readonly version: number }
  readonly keypads: { readonly table: { readonly version: number }; readonly log: readonly Uint8Array[] }
  readonly network: { readonly heartbeatAt: number | null; readonly brokerPassword: string }
  readonly sensor: {
    readonly state: { open: boolean | null; paired: boolean; releasing: boolean; sensorFirmware: number }
    readonly heardAgeMs: number
  }
  /** Every movement of an output, oldest first. */
  readonly pulses: readonly { opcode: number; at: number }[]
  /** A nonce for whoever asks; it counts for one payload of theirs. */
  freshNonce(asker: string): Uint8Array
  /** Judges a signed command, carries it out and answers the verdict. */
  receive(payload: Uint8Array, asker: string): number
  takeTable(table: { kind: TableKind; bytes: Uint8Array }): void
}

/** By lower-case hub id. */
export type ServerHubs = ReadonlyMap<string, ServerHub>
