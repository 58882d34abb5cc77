import type { ReceiverProfile } from '@/model/doors/parking-receivers'
import type { UnlockOutcome } from '@/store/device/base/unlock-types'

export type ParkingPhase =
  | 'preparing'
  | 'select-model'
  | 'connect'
  | 'sending'
  | 'learn-exit'
  | 'test'
  | 'testing'
  | 'confirm'
  | 'saving'
  | 'observe'
  | 'retry'
  | 'uncertain'
  | 'interrupted'
  | 'error'
  | 'ready'

export type ParkingUserAction =
  'back' | 'done' | 'connect' | 'test' | 'yes' | 'save' | 'no' | 'unsure' | 'guide' | 'learnDone' | 'continue'

export interface PairingState {
  phase: ParkingPhase
  /** The receiver in use. */
  profile?: ReceiverProfile
  /** The receivers to choose from. */
  profiles: ReceiverProfile[]
  error?: UnlockOutcome | 'firmware'
  /** The person has seen the gate open, but that couldn't be kept. */
  saveFailed: boolean
  /** The result lies on the phone, and the server has still to hear of it. */
  pendingSave: boolean
}
