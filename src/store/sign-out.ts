import { authAPI } from '@/core/api/auth'
import { useAuthStore } from '@/core/session/auth-store'
import { useStore } from './device-store'

/** Signs the person out, whether or not the server can be told. */
export function signOut(): void {
  // The request takes the tokens along that the last step clears.
  authAPI.logout().catch(() => {})
  useStore.getState().reset()
  useAuthStore.getState().logout()
}
