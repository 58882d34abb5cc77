import { RadioError } from '../link.ts'
import type { TableKind } from '../tables.ts'

const HEADER = 5

/** The tables that a hub takes, by the tag of their chunks; a list of format 1 comes whole and without a tag. */
const TAGS: Record<number, TableKind | undefined> = { 2: 2, 3: 3, 4: 'keypads', 5: 'hours' }

export interface ReceivedTable {
  kind: TableKind
  bytes: Uint8Array
}

/** Puts the table together that one phone writes. */
export class TableInbox {
  #tag = 0
  #table = new Uint8Array()
  #received = 0

  /** Answers the table that this write completed. */
  write(value: Uint8Array): ReceivedTable | undefined {
    // A whole list begins with its version, whose first byte stays 0.
    if (value[0] === 0) return { kind: 1, bytes: value }
    const kind = TAGS[value[0]!]
    if (!kind || value.length <= HEADER) throw new RadioError(401, 'Table write failed', 13)

    const view = new DataView(value.buffer, value.byteOffset, value.byteLength)
    const offset = view.getUint16(1)
    const slice = value.subarray(HEADER)
    if (offset === 0) {
      this.#tag = value[0]!
      this.#table = new Uint8Array(view.getUint16(3))
      this.#received = 0
    }
    const fits = offset + slice.length <= this.#table.length && view.getUint16(3) === this.#table.length
    if (value[0] !== this.#tag || offset !== this.#received || !fits)
      throw new RadioError(401, 'Table write failed', 7)

    this.#table.set(slice, offset)
    this.#received += slice.length
    return this.#received === this.#table.length ? { kind, bytes: this.#table } : undefined
  }
}
