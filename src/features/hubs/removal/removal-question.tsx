import { useT } from '@/i18n/lookup'
import type { Endpoint } from '@/model/records/endpoint'
import { moduleDisplayName } from '@/model/records/endpoint-labels'
import { withHouse } from '@/model/records/house'
import type { Module } from '@/model/records/module'
import { useHouseStore } from '@/store/house-store'
import { ConfirmModal } from '@/ui/overlays/confirm-modal'

interface RemovalQuestionProps {
  module: Module
  /** Without one the whole device is meant. */
  door: Pick<Endpoint, 'label'> | undefined
  isOnlyDoor: boolean
  /** A sensor watches what is to go. */
  hasSensor: boolean
  onClose(): void
  onConfirm(): void
}

/** Asks before a device or a door is removed. A whole device takes a tick, too. */
export function RemovalQuestion({
  module,
  door,
  isOnlyDoor,
  hasSensor,
  onClose,
  onConfirm,
}: RemovalQuestionProps) {
  const { t } = useT()
  const houses = useHouseStore(state => state.houses)
  const name = withHouse(door?.label ?? moduleDisplayName(module), module.houseId, houses)
  const goesWhole = !door || isOnlyDoor
  const title = !door ? 'editDevice.remove.title' : isOnlyDoor ? 'doors.removeLastTitle' : 'doors.remove'
  const message = !door
    ? t('editDevice.remove.confirm', { name })
    : t(isOnlyDoor ? 'doors.removeLastConfirm' : 'doors.removeConfirm', { name })
  const note = t(goesWhole ? 'editDevice.remove.sensorNote' : 'doors.removeSensorNote')
  return (
    <ConfirmModal
      // A tick for one door doesn't count for the device.
      key={String(goesWhole)}
      visible
      onClose={onClose}
      title={t(title)}
      message={hasSensor ? `${message}\n\n${note}` : message}
      destructive
      ackLabel={goesWhole ? t('confirm.ack') : undefined}
      confirmLabel={t('common.remove')}
      onConfirm={onConfirm}
    />
  )
}
