import type { NewEndpoint } from '@/core/api/api-client'
import type { DoorButton } from '@/model/doors/door-buttons'
import type { DoorStyle } from '@/model/doors/door-styles'
import type { EndpointPlace } from '@/model/doors/places'
import type { EndpointConfig, EndpointKind } from '@/model/records/endpoint'
import type { EndpointAction } from '@/protocol/lock-protocol'
import type { Slice } from '../base/slice'

/** Only what is named changes. */
export interface HubChange {
  name?: string
  room?: string
  house?: number
  doorPulseMs?: number
  unlockCooldownSecs?: number
}

/** Only what is named changes; a place or style that is named without a value is taken away. */
export interface DoorChange {
  label?: string
  kind?: EndpointKind
  action?: EndpointAction
  /** Laid over what is stored. */
  config?: EndpointConfig
  place?: EndpointPlace
  buttons?: DoorButton[]
  style?: DoorStyle
}

/** True once the server has agreed; else a toast has told why not. */
export interface ChangeActions {
  updateDevice(moduleId: string, change: HubChange): Promise<boolean>
  updateEndpoint(moduleId: string, endpointId: number, change: DoorChange): Promise<boolean>
  createEndpoint(moduleId: string, door: NewEndpoint): Promise<boolean>
}

const later = () => {
  throw new Error('Hubs can’t be changed yet')
}

/** What the server keeps of the hubs and their doors. */
export const changes: Slice<object, ChangeActions> = {
  initial: {},
  actions: () => ({ updateDevice: later, updateEndpoint: later, createEndpoint: later }),
}
