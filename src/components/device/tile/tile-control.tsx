import type { Endpoint } from '@/model/records/endpoint'
import { Dial } from '@/ui/hold/dial'
import { ButtonRows } from '../controls/button-rows'
import { CarDials } from '../controls/dials'
import type { TileModel } from './tile-model'
import type { HoldHandlers } from './tile-props'

/** Measures of each kind of control, of which a tile has one. */
export interface ControlSizes {
  dial: number
  car: { size: number; gap: number; captions?: boolean }
  rowHeight: number
}

interface TileControlProps extends HoldHandlers {
  v: TileModel
  endpoint: Endpoint
  sizes: ControlSizes
  /** A tap instead of a hold. */
  onTap(): void
}

/** What a card offers to hold. */
export function TileControl({ v, endpoint, sizes, ...handlers }: TileControlProps) {
  if (endpoint.kind === 'car') return <CarDials v={v} {...sizes.car} {...handlers} />
  if (v.buttons.length > 0)
    return <ButtonRows v={v} endpoint={endpoint} rowHeight={sizes.rowHeight} {...handlers} />
  return (
    <Dial
      size={sizes.dial}
      tint={v.tint}
      glyph={v.toggleText ? v.toggleGlyph : undefined}
      label={v.label}
      actionLabel={toggleLabel(v)}
      opens={!closes(v)}
      busy={v.busy}
      disabled={!v.unlockable}
      successAt={v.successAt}
      onComplete={handlers.onOpen}
      onHoldStart={handlers.onHoldStart}
      onTap={handlers.onTap}
    />
  )
}

/** The one button of a gate that stands open closes it. */
export const closes = ({ toggleText, door }: TileModel) => toggleText !== undefined && door?.open === true

/** What a screen reader says of the one button of a gate. */
export const toggleLabel = ({ toggleText, label }: TileModel) =>
  toggleText ? `${toggleText} · ${label}` : undefined
