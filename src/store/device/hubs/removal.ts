import type { Slice } from '../base/slice'

interface RemovalOptions {
  /** Also when the sensor hasn't let go: a person has chosen so. */
  afterRelease?: boolean
}

/** True once the server has agreed; else a toast, or `sensorRelease`, has told why not. */
export interface RemovalActions {
  deleteEndpoint(moduleId: string, endpointId: number, options?: RemovalOptions): Promise<boolean>
  /** Takes the hub from its house. It forgets its sensor, its network and its keys, where the phone can reach it. */
  removeDevice(moduleId: string, options?: RemovalOptions): Promise<boolean>
}

const later = () => {
  throw new Error('Nothing can be removed yet')
}

export const removal: Slice<object, RemovalActions> = {
  initial: {},
  actions: () => ({ deleteEndpoint: later, removeDevice: later }),
}
