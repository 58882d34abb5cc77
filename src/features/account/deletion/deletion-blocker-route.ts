import type { DeletionBlocker } from '@/core/api/auth'

/** Where somebody can resolve what keeps the account from being deleted; nowhere in the app for some of it. */
export function blockerRoute({ type, id }: DeletionBlocker) {
  if (type === 'device') return { pathname: '/(app)/edit-device', params: { id: String(id) } } as const
  if (type === 'house') return { pathname: '/(app)/(tabs)/people', params: { house: String(id) } } as const
  return undefined
}
