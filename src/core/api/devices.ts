import { accessAPI } from './access'
import { endpointsAPI } from './endpoints'
import { hubsAPI } from './hubs'
import { unlockingAPI } from './unlocking'

export type * from './access'
export type * from './endpoints'
export type * from './hubs'
export type * from './unlocking'

export const devicesAPI = { ...hubsAPI, ...endpointsAPI, ...unlockingAPI, ...accessAPI }
