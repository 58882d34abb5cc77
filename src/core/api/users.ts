import type { AccessHours } from '@/model/access-hours/types'
import type { Invite } from '@/model/records/invite'
import { client, type RequestLimits } from '../session/http-client'
import { listOf } from './list-of'

export interface InvitationBody {
  targets: InvitationTarget[]
  kind: 'member' | 'guest'
  role: 'user'
  first_name: string
  last_name: string
  valid_until: string | null
  household: boolean
  /** Only from the house's owner. */
  capabilities?: { can_invite_members?: boolean }
  phone_number?: string
  email?: string
}

export interface InvitationTarget {
  device_id: number
  can_control_door?: boolean
  can_control_garage?: boolean
  hours?: AccessHours
  alarm_outside_hours?: boolean
}

export interface InvitationAnswer {
  /** The person already has an account. */
  registered?: boolean
  invitation_id?: number
  sms_sent?: boolean
}

/** People and invitations. */
export const usersAPI = {
  inviteUser: (body: InvitationBody) => client.post<InvitationAnswer>('/users/invite/', body),
  /** The account's own notes and lists of people, kept as the app writes them. */
  getPeopleMeta: () => client.get<unknown>('/users/people-meta/'),
  putPeopleMeta: (body: object) => client.put('/users/people-meta/', body),
  listInvites: (limits: RequestLimits = {}) => client.get('/users/invites/', limits).then(listOf<Invite>),
  revokeInvite: (inviteId: number) => client.delete(`/users/invites/${inviteId}/`),
  sendInviteSms: (inviteId: number) => client.post<{ sms_sent?: boolean }>(`/users/invites/${inviteId}/sms/`),
}
