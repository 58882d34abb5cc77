import type { AccessHours } from '../access-hours/types'

export type GrantRole = 'owner' | 'user' | 'viewer'

/** A role that this app doesn't know counts as that of a user. */
export const grantRole = (role: string | undefined): GrantRole =>
  role === 'owner' || role === 'viewer' ? role : 'user'

/** Which doors of one hub a grant covers: `canDoor` the relay door and cars, `canGarage` all others. */
export interface AccessScope {
  canDoor: boolean
  canGarage: boolean
}

export interface Grantor {
  id?: number
  name?: string
  at?: string
}

/** One person with their access to all of the user's hubs. Records are keyed by module id. */
export interface Person {
  id: string
  name: string
  /** Phone number or user name; the activity feed names its actors by it. */
  handle?: string
  /** The role as a word to show. */
  role: string
  isOwner: boolean
  color: string
  access: string[]
  accessUntil?: Record<string, string>
  accessScope: Record<string, AccessScope>
  roleByModule: Record<string, GrantRole>
  grantedBy: Record<string, Grantor>
  canManage: Record<string, boolean>
  expiredAccess?: string[]
  /** Grants that start in the future. */
  accessFrom?: Record<string, string>
  accessHours?: Record<string, AccessHours>
  alarmOutside?: Record<string, boolean>
  you: boolean
}
