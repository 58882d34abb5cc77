import { isRecord } from '@/lib/is-record'
import { textOf } from '@/lib/text-of'
import type { SettingsKind } from './activity'

export interface SettingsChange {
  kind: SettingsKind
  from?: string
  to?: string
  label?: string
  secs?: number
  endpointId?: number
}

const isNumber = (value: unknown): value is number => typeof value === 'number'

/** A change from one value to another. */
const pairOf = (value: unknown): unknown[] | undefined =>
  Array.isArray(value) && value.length === 2 ? value : undefined

function renamed(kind: SettingsKind, pair: unknown[]): SettingsChange | undefined {
  const [from, to] = pair.map(textOf)
  return from && to ? { kind, from, to } : undefined
}

function labelled(kind: SettingsKind, value: unknown): SettingsChange | undefined {
  const label = textOf(value)
  return label ? { kind, label } : undefined
}

/** Tells which setting an event changed; none for changes that have no sentence of their own. */
export function settingsKindOf(data: Record<string, unknown> | null | undefined): SettingsChange | undefined {
  if (!data || data.reason != null) return undefined
  const changed = isRecord(data.changed) ? data.changed : {}

  const name = pairOf(changed.name)
  const isDeviceName = data.keypad == null && data.keypad_id == null && data.endpoint_id == null
  const deviceRenamed = name && isDeviceName ? renamed('renamedDevice', name) : undefined
  if (deviceRenamed) return deviceRenamed
  const label = pairOf(changed.label)
  const doorRenamed = label && isNumber(data.endpoint_id) ? renamed('renamedDoor', label) : undefined
  if (doorRenamed) return doorRenamed

  if (data.field === 'broker_credentials') return { kind: 'wifi' }

  const armed = pairOf(changed.door_armed)?.[1]
  const bySchedule = data.by === 'schedule'
  if (armed === true) return { kind: bySchedule ? 'armedBySchedule' : 'armed' }
  if (armed === false) return { kind: bySchedule ? 'disarmedBySchedule' : 'disarmed' }

  const sensorDoor = pairOf(changed.sensor_endpoint)
  if (isNumber(sensorDoor?.[1])) return { kind: 'sensorLinked' }
  if (sensorDoor?.[1] === null) {
    return { kind: 'sensorRemoved', endpointId: isNumber(sensorDoor[0]) ? sensorDoor[0] : undefined }
  }
  if (changed.sensor_released === true) return { kind: 'sensorRemoved' }

  if (isNumber(data.endpoint_added)) return { kind: 'doorAdded' }
  if (isNumber(data.endpoint_removed)) return labelled('doorRemoved', data.label)

  const closesItself = pairOf(changed.auto_close_enabled)?.[1]
  if (typeof closesItself === 'boolean') return { kind: closesItself ? 'autoCloseOn' : 'autoCloseOff' }
  const secs = pairOf(changed.auto_close_secs)?.[1]
  if (isNumber(secs) && secs > 0) return { kind: 'autoCloseTime', secs }

  if (isNumber(data.keypad_added)) return labelled('keypadAdded', data.label)
  if (isNumber(data.keypad_removed)) return labelled('keypadRemoved', data.label)
  if (isNumber(data.code_added)) return labelled('codeAdded', textOf(data.label) ?? data.target_name)
  if (isNumber(data.code_removed)) return labelled('codeRemoved', data.label)
  if (isNumber(data.code_changed)) return labelled('codeChanged', label?.[1])
  return undefined
}
