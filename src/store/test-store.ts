import { signInApp } from '@/core/session/test-sign-in'
import type { useStore } from './device-store'

export type Store = typeof useStore

/** For tests: signs somebody in, and answers the app's store once it has their doors. */
export async function loadedStore(server: Parameters<typeof signInApp>[0], phone = '989121110001') {
  // Imported only now: the test may have started the app anew.
  const { useStore } = await import('./device-store')
  const { ensureKeyRegistered } = await import('@/core/keys/unlock-key')
  await signInApp(server, phone)
  await ensureKeyRegistered()
  await useStore.getState().fetchAll()
  return useStore
}
