import { currentSession } from '@/core/session/auth-store'
import type { TextKey } from '@/i18n/dictionaries/dictionary'
import { apiErrorMessage } from '@/i18n/error-texts'
import { tr } from '@/i18n/lookup'
import { httpStatusOf, isUnclear } from '@/lib/http-failure'
import { waitWithin } from '@/lib/wait-within'
import { syncHouse } from '../../house-store'
import type { DeviceStoreApi } from './slice'

/**
 * Sends a change. Answers nothing when it failed, which a toast has told, or when its account has left meanwhile.
 * A load shows how things stand then: what got no answer may have been done all the same, and what the server refuses
 * mostly rests on something that has changed.
 */
export async function send<T extends object>(
  store: DeviceStoreApi,
  request: Promise<T>,
  explain: (failure: unknown) => string,
): Promise<T | undefined> {
  const session = currentSession()
  try {
    const answer = await request
    return session === currentSession() ? answer : undefined
  } catch (failure) {
    if (session !== currentSession()) return undefined
    store.getState().showToast(explain(failure))
    void reloadPeople(store)
    return undefined
  }
}

/**
 * A change that got no proper answer may have been made all the same. So the server is asked what holds, and only what it says
 * is judged: the store may show what was merely hoped for. Without a word from the server the change has failed.
 */
export async function orSeen<Answer, Held>(
  request: Promise<Answer>,
  ask: () => Promise<Held>,
  isDone: (held: Held) => boolean,
): Promise<Answer | { data: undefined; held: Held }> {
  const session = currentSession()
  try {
    return await request
  } catch (failure) {
    const isOpen = mayBeMade(failure) && session === currentSession()
    const held = isOpen ? await ask().catch(() => undefined) : undefined
    if (held === undefined || session !== currentSession() || !isDone(held)) throw failure
    return { data: undefined, held }
  }
}

/** The server refuses what it has done already: the person is gone by then, or the hub handed over. */
const mayBeMade = (failure: unknown) => isUnclear(failure) || [403, 404].includes(httpStatusOf(failure) ?? 0)

/** Starts the request for every item, and waits for all. */
export async function settleEach<T>(items: T[], request: (item: T) => Promise<unknown>) {
  const results = await Promise.allSettled(items.map(request))
  return {
    succeeded: items.filter((_, i) => results[i]?.status === 'fulfilled'),
    failure: results.find(result => result.status === 'rejected'),
  }
}

/** What a failure is told as: the server's reason, where people understand it. */
export const orElse = (fallback: TextKey) => (failure: unknown) => apiErrorMessage(failure, tr(fallback))

/** A batch names `refetch: false` in each step and loads once at the end. */
export interface Step {
  refetch?: boolean
}

/** A sync of the houses goes on for much longer where the server is silent. */
export const HOUSES_WAIT_MS = 4000

/** After a change of people. Never fails. */
export async function reloadPeople(
  { getState }: DeviceStoreApi,
  { refetch = true }: Step = {},
): Promise<void> {
  await Promise.all([
    getState().reloadAfterChange({ refetch }),
    refetch && waitWithin(syncHouse(), HOUSES_WAIT_MS),
  ])
}
