import type { Characteristic, DeviceLink } from '../radio.ts'
import type { TableKind } from '../tables.ts'
import type { Row } from '../thing.ts'

/** Whose command it is, and the way it came. */
export interface Sender {
  /** The id of the key that signed it. */
  keyId: string
  over: 'server' | 'ble' | 'keypad'
}

export interface Command {
  /** The right that it needs: a bit of a key's scope. */
  right: number
  /** Carries it out and answers the verdict. */
  run(sender: Sender): number
}

/**
 * One subject of a hub: it keeps its own state and brings its share of what the hub offers. A new one is a file with
 * such a class and its line in `Hub`.
 */
export interface Part {
  /** Reads its commands, by opcode; none for bytes that are not well formed or that the firmware doesn't know. */
  commands?: Record<number, (bytes: Uint8Array) => Command | undefined>
  /** By UUID, as far as the firmware has them. */
  characteristics?(): Record<string, Characteristic>
  /** Its fields of the info text, by letter, as far as the firmware has them. */
  info?(): Record<string, string | number>
  /** Takes tables, or says why it doesn't. */
  tables?: Partial<Record<TableKind, (bytes: Uint8Array) => string | undefined>>
  /** What a hand does to it at the page beside the phone. */
  rows?(): Row[]
  linkClosed?(link: DeviceLink): void
  restarted?(): void
  /** The hub was removed from its house: it may be somebody else's next. */
  removed?(): void
}
