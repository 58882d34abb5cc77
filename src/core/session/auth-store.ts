import { create } from 'zustand'
import { savedStore } from '@/lib/saved-store'
import type { UserRecord } from '@/model/records/device-record'
import { persistStorage, tokens } from './sign-in-storage'

/** The signed-in person, as the server sends them. */
export interface AuthUser extends UserRecord {
  has_password?: boolean
  is_tester?: boolean
  is_platform_admin?: boolean
}

export interface AuthState {
  user: AuthUser | null
  /** Empty after a restart until the next refresh: requests take theirs from the sign-in storage. */
  token: string | null
  refreshToken: string | null
  isAuthenticated: boolean
  needsProfile: boolean
  needsPasswordPrompt: boolean
  pendingResetToken: string | null
  pendingResetExpiresAt: number | null
  /** The server was asked to delete the account, and hasn't answered. */
  mayBeDeleted: boolean
}

interface AuthActions {
  login(user: AuthUser, token: string, refresh?: string | null): void
  /** Resolves when the tokens are stored. */
  setToken(token: string, refresh?: string | null): Promise<void>
  setUser(user: AuthUser): void
  setNeedsProfile(needed: boolean): void
  setNeedsPasswordPrompt(needed: boolean): void
  setPendingResetToken(token: string | null): void
  setPendingResetExpiresAt(at: number | null): void
  setMayBeDeleted(maybe: boolean): void
  logout(): void
  /** What `logout` does, for a sign-out that nobody asked for. */
  clearAuth(): void
}

const SIGNED_OUT: AuthState = {
  user: null,
  token: null,
  refreshToken: null,
  isAuthenticated: false,
  needsProfile: false,
  needsPasswordPrompt: false,
  pendingResetToken: null,
  pendingResetExpiresAt: null,
  mayBeDeleted: false,
}

let session = 0

/** Moves with every sign-in and sign-out, so that late answers of one account can't act on the next. */
export const currentSession = () => session

export const useAuthStore = create<AuthState & AuthActions>()(
  savedStore(
    set => {
      const signOut = () => {
        session++
        set(SIGNED_OUT)
        tokens.clear().catch(ignore)
      }
      return {
        ...SIGNED_OUT,
        login(user, token, refresh = null) {
          session++
          tokens.set(token, refresh).catch(ignore)
          // All of it: a record that can't be read yet may still name somebody else.
          set(state => ({ ...state, user, token, refreshToken: refresh, isAuthenticated: true }), true)
        },
        setToken(token, refresh) {
          set(state => ({ token, refreshToken: refresh ?? state.refreshToken }))
          return tokens.set(token, refresh)
        },
        // A late answer to the last user must not turn this one into them.
        setUser: user => set(state => (state.user?.id === user.id ? { user } : {})),
        setNeedsProfile: needsProfile => set({ needsProfile }),
        setNeedsPasswordPrompt: needsPasswordPrompt => set({ needsPasswordPrompt }),
        setPendingResetToken: pendingResetToken => set({ pendingResetToken }),
        setPendingResetExpiresAt: pendingResetExpiresAt => set({ pendingResetExpiresAt }),
        setMayBeDeleted: mayBeDeleted => set({ mayBeDeleted }),
        logout: signOut,
        clearAuth: signOut,
      }
    },
    {
      name: 'auth-storage',
      storage: persistStorage,
      // The sign-in storage keeps the tokens.
      partialize: ({ token, refreshToken, ...saved }) => saved,
    },
  ),
)

export const useAuthUser = () => useAuthStore(state => state.user)

/** Testers see what is still being tried. */
export const isTester = (user: AuthUser | null) => !!(user?.is_tester || user?.is_platform_admin)

/** What can't be stored still serves this run. */
const ignore = () => {}
