/*
 * Draws a strip of chips, one for all doors and then one for each door. The caller holds the
 * selection and is told of a press.
 */
import { useT } from '@/i18n/lookup'
import type { Endpoint } from '@/model/records/endpoint'
import { endpointDisplayLabel } from '@/model/records/endpoint-labels'
import { Chip } from '@/ui/chip'
import { ChipStrip } from '@/ui/chip-strip'

interface DoorFilterProps {
  doors: Endpoint[]
  /** The key of a door; none for all. */
  selected: string | undefined
  onSelect(doorKey: string | undefined): void
}

export function DoorFilter({ doors, selected, onSelect }: DoorFilterProps) {
  const { t, isRTL } = useT()
  // Without a key the chip stands for all doors, and is active when `selected` is undefined too.
  const chip = (label: string, key?: string) => (
    <Chip key={key} label={label} flip={isRTL} active={key === selected} onPress={() => onSelect(key)} />
  )
  return (
    <ChipStrip>
      {chip(t('activity.filter.all'))}
      {doors.map(door => chip(endpointDisplayLabel(door), door.id))}
    </ChipStrip>
  )
}
