/** One weekly range in Tehran time; an `end` before `start` lies on the next day. */
export interface HoursRange {
  /** Bit 0 is Saturday, bit 6 Friday. */
  days: number
  /** Minute of the day. */
  start: number
  end: number
}

/** "The same hours as that door", which must hold a list of its own. */
export interface HoursLink {
  same_as: string
}

/** Hours without links. */
export type ResolvedHours = Record<string, HoursRange[]>

export type DoorHours = HoursRange[] | HoursLink

/** One person's hours on one hub, keyed by the server's endpoint id as text. A door without ranges is always open to them. */
export type AccessHours = Record<string, DoorHours>
