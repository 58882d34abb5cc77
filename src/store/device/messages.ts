import type { Slice } from './slice'
import type { UnlockOutcome, UnlockResult } from './unlock-types'

/** A notice of the store's own, such as a hub that has no name yet. */
export interface AppNotification {
  id: string
  kind: 'warn'
  title: string
  body: string
  minsAgo: number
  unread: boolean
}

/** The question at the door: open it? */
export interface NearPrompt {
  moduleId: string
  onResult(outcome: UnlockOutcome): void
}

export interface MessagesState {
  unlockResult: UnlockResult | null
  nearPrompt: NearPrompt | null
  notifications: AppNotification[]
}

export interface MessagesActions {
  showToast(text: string): void
  showUnlockError(message: string, more?: Partial<Omit<UnlockResult, 'message'>>): void
  clearUnlockResult(): void
  setNearPrompt(prompt: NearPrompt | null): void
  clearNotifs(): void
}

/** What the app says above every page. */
export const messages: Slice<MessagesState, MessagesActions> = {
  initial: { unlockResult: null, nearPrompt: null, notifications: [] },
  actions: () => ({
    showToast: () => {},
    showUnlockError: () => {},
    clearUnlockResult: () => {},
    setNearPrompt: () => {},
    clearNotifs: () => {},
  }),
}
