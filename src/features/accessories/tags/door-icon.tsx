import type { Endpoint } from '@/model/records/endpoint'
import { DoorGlyph } from '@/ui/glyphs'
import { Icon } from '@/ui/icon'

interface DoorIconProps {
  /** None once the door is gone. */
  kind?: Endpoint['kind']
  color: string
}

export const DoorIcon = ({ kind, color }: DoorIconProps) =>
  kind === 'parking' ? (
    <Icon name="car-outline" size={24} color={color} />
  ) : (
    <DoorGlyph size={24} color={color} />
  )
