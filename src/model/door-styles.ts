export const DOOR_STYLE_TYPES = [
  'shutter',
  'sectional',
  'tilt',
  'sliding',
  'swing',
  'folding',
  'barrier',
  'door',
  'glass',
] as const
export type DoorStyleType = (typeof DOOR_STYLE_TYPES)[number]

export type DoorSide = 'left' | 'right' | 'both'

/** How a door is drawn. Left and right are as seen from outside. */
export interface DoorStyle {
  type: DoorStyleType
  leaves?: 1 | 2
  opens?: 'in' | 'out'
  side?: DoorSide
}

/** Decides the verbs and icons of a door. */
export type WordFamily = 'updown' | 'openclose' | 'lock'
