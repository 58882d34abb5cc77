import { facts } from '@/platform'
import type { AuthUser } from '../session/auth-store'
import { whileDeleting } from '../session/deletion'
import { client, type RequestLimits } from '../session/http-client'
import { tokens } from '../session/sign-in-storage'
import { webLogout } from '../session/web-logout'

/** What a sign-in brings. */
export interface SignInAnswer {
  user: AuthUser
  token: string
  refresh: string
}

/** Present, with any value, only when a password is to be reset and the number has no account: no page asks for a code then. */
interface Registered {
  registered?: unknown
}

/** Seconds until another code may be asked for. */
interface Cooldown {
  cooldown?: number
}

export interface PasswordReset {
  reset_token: string
  /** Seconds. */
  reset_expires_in: number
}

/** True until the account has a name: whoever left the sign-up before that goes on with it. */
interface NewUser {
  is_new_user?: boolean
}

export type OtpAnswer = SignInAnswer & Registered & Partial<PasswordReset> & NewUser

export type PasswordChange = { new_password: string; current_password?: string; reset_token?: string }

export interface DeletionStatus {
  has_password: boolean
  can_delete: boolean
  blockers: DeletionBlocker[]
}

export interface DeletionBlocker {
  type: 'device' | 'house' | 'support'
  id: number
  name: string
}

export const authAPI = {
  login: (body: { username: string; password: string }) => client.post<SignInAnswer>('/auth/login/', body),
  requestOtp: (body: { phone: string; intent?: 'reset' }) =>
    client.post<Registered & Cooldown>('/auth/otp/request/', body),
  verifyOtp: (body: { phone: string; code: string; intent?: 'reset' }) =>
    client.post<OtpAnswer>('/auth/otp/verify/', body),
  getCurrentUser: me,
  me,
  patchMe: (body: { first_name?: string; last_name?: string }) => client.patch<AuthUser>('/auth/me/', body),
  requestPhoneChange: (body: { phone_number: string }) =>
    client.post<Cooldown>('/auth/phone/change/request/', body),
  verifyPhoneChange: (body: { phone_number: string; code: string }) =>
    client.post<{ user: AuthUser }>('/auth/phone/change/verify/', body),
  /** Ends the session on the server. Call it before the sign-in store's `logout`, which drops the tokens. */
  async logout(): Promise<void> {
    if (facts.IS_WEB) await webLogout()
    else await client.post('/auth/logout/', { refresh: tokens.refresh() })
  },
  requestPasswordResetCode: () => client.post<Cooldown>('/auth/password/otp/request/'),
  verifyPasswordResetCode: (body: { code: string }) =>
    client.post<PasswordReset>('/auth/password/otp/verify/', body),
  changePassword: (body: PasswordChange) => client.post<AuthUser>('/auth/password/change/', body),
  getDeletionStatus: () => client.get<DeletionStatus>('/auth/me/deletion/'),
  async deleteAccount(password: string): Promise<void> {
    // Renews the sign-in, or ends it, so that nothing but the deletion can end it after.
    await me()
    await whileDeleting(() => client.post('/auth/me/delete/', { password }))
  },
}

function me(limits: RequestLimits = {}) {
  return client.get<AuthUser>('/auth/me/', limits)
}
