import type { TextKey } from '@/i18n/dictionaries/dictionary'
import { isRecord } from '@/lib/is-record'
import type { Endpoint } from '../records/endpoint'
import { placeOf } from './places'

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
  /** `leaves` and `opens` belong to hinged doors; one with two leaves has no side. */
  leaves?: 1 | 2
  opens?: 'in' | 'out'
  side?: DoorSide
}

export const STYLE_LABEL = {
  shutter: 'style.type.shutter',
  sectional: 'style.type.sectional',
  tilt: 'style.type.tilt',
  sliding: 'style.type.sliding',
  swing: 'style.type.swing',
  folding: 'style.type.folding',
  barrier: 'style.type.barrier',
  door: 'style.type.door',
  glass: 'style.type.glass',
} as const satisfies Record<DoorStyleType, TextKey>

/** Decides the verbs and icons of a door. */
export type WordFamily = 'updown' | 'openclose' | 'lock'

interface StyleRules {
  words: WordFamily
  hinged?: true
  sides?: readonly DoorSide[]
  sideLabel?: TextKey
  initial: Omit<DoorStyle, 'type'>
}

const ONE_SIDE = ['left', 'right'] as const
const ANY_SIDE = ['left', 'right', 'both'] as const

const RULES: Record<DoorStyleType, StyleRules> = {
  shutter: { words: 'updown', initial: {} },
  sectional: { words: 'updown', initial: {} },
  tilt: { words: 'updown', initial: {} },
  sliding: { words: 'openclose', sides: ONE_SIDE, initial: { side: 'left' } },
  swing: {
    words: 'openclose',
    hinged: true,
    sides: ONE_SIDE,
    sideLabel: 'style.hinge',
    initial: { leaves: 2, opens: 'in' },
  },
  folding: { words: 'openclose', sides: ANY_SIDE, initial: { side: 'left' } },
  barrier: { words: 'updown', sides: ONE_SIDE, sideLabel: 'style.post', initial: { side: 'left' } },
  door: {
    words: 'lock',
    hinged: true,
    sides: ONE_SIDE,
    sideLabel: 'style.hinge',
    initial: { leaves: 1, opens: 'in', side: 'left' },
  },
  glass: { words: 'openclose', sides: ANY_SIDE, initial: { side: 'both' } },
}

/** Reads a style and drops what its type doesn't have; none when something that it needs is missing or wrong. */
export function doorStyleFromDto(raw: unknown): DoorStyle | undefined {
  if (!isRecord(raw)) return undefined
  const type = DOOR_STYLE_TYPES.find(known => known === raw.type)
  if (!type) return undefined
  const { hinged, sides } = RULES[type]
  const style: DoorStyle = { type }
  if (hinged) {
    const { leaves, opens } = raw
    if ((leaves !== 1 && leaves !== 2) || (opens !== 'in' && opens !== 'out')) return undefined
    style.leaves = leaves
    style.opens = opens
    if (leaves === 2) return style
  }
  if (sides) {
    const side = sides.find(allowed => allowed === raw.side)
    if (!side) return undefined
    style.side = side
  }
  return style
}

export function defaultStyle(type: DoorStyleType): DoorStyle {
  return { type, ...RULES[type].initial }
}

/** The style with one option changed; the type's default when the two don't go together. */
export function withOption(style: DoorStyle, patch: Partial<Omit<DoorStyle, 'type'>>): DoorStyle {
  const next = { ...style, ...patch }
  if (RULES[style.type].hinged && next.leaves === 1) next.side ??= 'left'
  return doorStyleFromDto(next) ?? defaultStyle(style.type)
}

export interface StyleOptions {
  leaves: boolean
  opens: boolean
  sides?: readonly DoorSide[]
  sideLabel: TextKey
}

/** What the style editor offers. */
export function styleOptions(type: DoorStyleType, style?: DoorStyle): StyleOptions {
  const { hinged = false, sides, sideLabel = 'style.toward' } = RULES[type]
  return {
    leaves: hinged,
    opens: hinged,
    sides: hinged && style?.leaves === 2 ? undefined : sides,
    sideLabel,
  }
}

export function sameStyle(a: unknown, b: unknown): boolean {
  return JSON.stringify(doorStyleFromDto(a)) === JSON.stringify(doorStyleFromDto(b))
}

export function wordFamily(
  endpoint: Pick<Endpoint, 'kind' | 'place' | 'style'> & { action?: number },
): WordFamily {
  if (endpoint.style) return RULES[endpoint.style.type].words
  const place = placeOf(endpoint)
  if (place === 'shop') return 'updown'
  return place === 'parking' ? 'openclose' : 'lock'
}
