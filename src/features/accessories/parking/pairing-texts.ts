import { isTextKey, type TextKey } from '@/i18n/dictionaries/dictionary'
import type { ButtonVariant } from '@/ui/button'
import type { PairingState, ParkingPhase, ParkingUserAction } from './pairing-state'

/** 1 teaches the receiver, 2 opens the gate, 3 is the end. */
export const STAGES = ['connect', 'test', 'ready'] as const

interface Page {
  stage: 1 | 2 | 3
  title: TextKey
  body?: TextKey
}

export const PAGES: Record<ParkingPhase, Page> = {
  preparing: { stage: 1, title: 'parkingSetup.preparing' },
  'select-model': { stage: 1, title: 'parkingSetup.select.title', body: 'parkingSetup.select.body' },
  connect: { stage: 1, title: 'parkingSetup.connect.title' },
  sending: { stage: 1, title: 'parkingSetup.connect.title' },
  'learn-exit': { stage: 1, title: 'parkingSetup.learnExit.title' },
  test: { stage: 2, title: 'parkingSetup.test.title', body: 'parkingSetup.test.body' },
  testing: { stage: 2, title: 'parkingSetup.test.title', body: 'parkingSetup.test.body' },
  confirm: { stage: 2, title: 'parkingSetup.confirm.title', body: 'parkingSetup.confirm.body' },
  saving: { stage: 2, title: 'parkingSetup.confirm.title', body: 'parkingSetup.confirm.body' },
  observe: { stage: 2, title: 'parkingSetup.observe.title', body: 'parkingSetup.test.body' },
  retry: { stage: 2, title: 'parkingSetup.retry.title', body: 'parkingSetup.retry.body' },
  uncertain: {
    stage: 2,
    title: 'parkingSetup.uncertain.title',
    body: 'parkingSetup.error.outcome-unknown',
  },
  interrupted: { stage: 1, title: 'parkingSetup.error.title', body: 'parkingSetup.error.interrupted' },
  error: { stage: 1, title: 'parkingSetup.error.title' },
  ready: { stage: 3, title: 'parkingSetup.ready.title', body: 'parkingSetup.ready.body' },
}

export function bodyOf({ phase, error }: Pick<PairingState, 'phase' | 'error'>): TextKey | undefined {
  if (phase !== 'error') return PAGES[phase].body
  const key = `parkingSetup.error.${error}`
  return isTextKey(key) ? key : 'parkingSetup.error.not-sent'
}

/** What the app is doing, while it keeps the person waiting. */
export const WAITING: Partial<Record<ParkingPhase, TextKey>> = {
  preparing: 'parkingSetup.preparing',
  sending: 'parkingSetup.sending',
  testing: 'parkingSetup.testing',
  saving: 'parkingSetup.save.saving',
}

export type HelpTopic = 'general' | 'mismatch'

const MISMATCH = { title: 'parkingSetup.mismatch', topic: 'mismatch' } as const

/** The way to help that a phase shows below its steps. */
export const HELP: Partial<Record<ParkingPhase, { title: TextKey; topic: HelpTopic }>> = {
  connect: MISMATCH,
  sending: MISMATCH,
  retry: { title: 'parkingSetup.help.action', topic: 'general' },
}

export interface Step {
  title: TextKey
  action: ParkingUserAction
  variant?: ButtonVariant
}

const step = (title: TextKey, action: ParkingUserAction, variant?: ButtonVariant): Step[] => [
  { title, action, variant },
]

const CONNECT = step('parkingSetup.connect.action', 'connect')
const TEST = step('parkingSetup.test.action', 'test')
const DID_IT_OPEN = [
  ...step('parkingSetup.confirm.yes', 'yes', 'secondary'),
  ...step('parkingSetup.confirm.no', 'no', 'secondary'),
  ...step('parkingSetup.confirm.unsure', 'unsure', 'ghost'),
]
const SAVE = step('parkingSetup.save.action', 'save')
const RECONNECT = step('parkingSetup.error.reconnect', 'guide')
const LEAVE = step('parkingSetup.unsupported.action', 'done')

/** What the person can do next. */
export function stepsOf({ phase, error, saveFailed }: PairingState): Step[] {
  switch (phase) {
    case 'preparing':
    case 'select-model':
      return []
    case 'connect':
    case 'sending':
      return CONNECT
    case 'learn-exit':
      return step('parkingSetup.learnExit.action', 'learnDone')
    case 'test':
    case 'testing':
    case 'observe':
      return TEST
    case 'confirm':
    case 'saving':
      return saveFailed ? SAVE : DID_IT_OPEN
    case 'retry':
      return step('parkingSetup.retry.action', 'guide')
    case 'uncertain':
      return step('parkingSetup.uncertain.action', 'continue')
    case 'interrupted':
    case 'error':
      return error === 'rejected' ? LEAVE : RECONNECT
    case 'ready':
      return step('parkingSetup.ready.action', 'done')
  }
}
