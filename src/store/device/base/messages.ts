import { tr } from '@/i18n/lookup'
import type { Module } from '@/model/records/module'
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
  /** For what the app tells by itself: the answer to what somebody has just done stays above it. */
  addToast(text: string): void
  showUnlockError(message: string, more?: Partial<Omit<UnlockResult, 'message'>>): void
  clearUnlockResult(): void
  setNearPrompt(prompt: NearPrompt | null): void
  clearNotifs(): void
}

/** A toast stays for at least so long, and longer for what takes longer to read. */
const TOAST_MS = 2400
const TOAST_MS_PER_UNIT = 50
const SHORT_TEXT = 40

/** What the app says above every page. */
export const messages: Slice<MessagesState, MessagesActions> = {
  initial: { unlockResult: null, nearPrompt: null, notifications: [] },
  actions: (set, get) => ({
    showToast(text) {
      clearTimeout(get().toastTimer ?? undefined)
      const ms = TOAST_MS + TOAST_MS_PER_UNIT * Math.max(0, text.length - SHORT_TEXT)
      set({ toast: text, toastTimer: setTimeout(() => set({ toast: null, toastTimer: null }), ms) })
    },
    addToast: text => get().showToast([...new Set([...(get().toast?.split('\n') ?? []), text])].join('\n')),
    showUnlockError: (message, more) =>
      set({ unlockResult: { ...more, message, outcome: more?.outcome ?? 'not-sent' } }),
    clearUnlockResult: () => set({ unlockResult: null }),
    setNearPrompt: nearPrompt => set({ nearPrompt }),
    clearNotifs: () =>
      set(({ notifications }) => ({
        notifications: notifications.map(notification => ({ ...notification, unread: false })),
      })),
  }),
}

/** A notice for each hub that nobody has named yet; one that was read stays read. */
export function deriveNotifications(modules: Module[], previous: AppNotification[]): AppNotification[] {
  return modules
    .filter(({ needsSetup }) => needsSetup)
    .map(module => {
      const id = `setup-${module.id}`
      return {
        id,
        kind: 'warn',
        title: tr('notif.setup.title'),
        body: tr('notif.setup.body'),
        minsAgo: 0,
        unread: previous.find(notification => notification.id === id)?.unread ?? true,
      }
    })
}
