/** Everything the app asks of the server. */

export * from '@/lib/http-failure'
export {
  consumeAccountDeleted,
  consumeSessionExpired,
  markAccountDeleted,
  setForcedLogoutHandler,
} from '../session/session'
export type * from './access'
export * from './app'
export * from './auth'
export * from './devices'
export type * from './endpoints'
export * from './firmware'
export * from './houses'
export type * from './hubs'
export * from './installer'
export * from './keypads'
export * from './notifications'
export * from './telemetry'
export type * from './unlocking'
export { confirmBleUnlock } from './unlocking'
export * from './users'
