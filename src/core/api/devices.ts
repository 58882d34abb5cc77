import { accessAPI } from './access'
import { endpointsAPI } from './endpoints'
import { hubsAPI } from './hubs'
import { unlockingAPI } from './unlocking'

export const devicesAPI = { ...hubsAPI, ...endpointsAPI, ...unlockingAPI, ...accessAPI }
