import { useAuthStore } from '@/core/session/auth-store'
import { moduleCache } from '@/core/session/sign-in-storage'
import type { DeviceStoreApi } from './slice'

/** Keeps the hubs on the phone as they are now, for the first picture of the next start. */
export function rememberModules({ getState }: DeviceStoreApi): void {
  const accountId = useAuthStore.getState().user?.id
  if (accountId !== undefined) void moduleCache.save({ accountId, modules: getState().modules })
}
