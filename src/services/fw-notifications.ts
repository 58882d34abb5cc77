import type { Unsubscribe } from '@/platform'

/** Shows how a hub's firmware update goes while its page is closed. */
export function registerFwNotifications(): Unsubscribe {
  return () => {}
}
