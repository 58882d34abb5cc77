/** Everything the app asks of the server. */

export * from '@/lib/http-failure'
export {
  consumeAccountDeleted,
  consumeSessionExpired,
  markAccountDeleted,
  setForcedLogoutHandler,
} from '../session/session'
export * from './app'
export * from './auth'
export * from './devices'
export * from './firmware'
export * from './houses'
export * from './installer'
export * from './keypads'
export * from './notifications'
export * from './telemetry'
export { confirmBleUnlock } from './unlocking'
export * from './users'
