import type { Unsubscribe } from '@/platform'

/** Asks for notices and tells the server where to send them; answers the push token when there is one. */
export async function registerForPush(): Promise<string | undefined> {
  return undefined
}

/** The token that this phone last registered. */
export const currentPushToken = (): string | undefined => undefined

/** Leads from a tapped notice to its page, and lets notices that arrive act. */
export function registerPushRouting(): Unsubscribe {
  return () => {}
}
