/** Everything the app asks of the server. */

export * from '@/lib/http-failure'
export * from './api/app'
export * from './api/auth'
export * from './api/devices'
export * from './api/firmware'
export * from './api/houses'
export * from './api/installer'
export * from './api/keypads'
export * from './api/notifications'
export * from './api/telemetry'
export { confirmBleUnlock } from './api/unlocking'
export * from './api/users'
export {
  consumeAccountDeleted,
  consumeSessionExpired,
  markAccountDeleted,
  setForcedLogoutHandler,
} from './session'
