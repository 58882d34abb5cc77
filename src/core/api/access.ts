import type { AccessHours } from '@/model/access-hours/types'
import type { EventRecord } from '@/model/activity/activity'
import type { GrantRole } from '@/model/records/person'
import { client } from '../session/http-client'

export interface AccessGrant {
  user_id: number
  role?: GrantRole
  /** Null for a permanent grant. */
  valid_until?: string | null
  /** The main relay's door, and cars; the other right covers all else. */
  can_control_door?: boolean
  can_control_garage?: boolean
  hours?: AccessHours
  alarm_outside_hours?: boolean
}

export interface EventPage {
  results?: EventRecord[]
  /** Present when there are more. */
  next?: string | null
}

/** The first page is asked for by leaving the number out. */
export const laterPage = (page = 1) => (page > 1 ? page : undefined)

/** Who may use a hub, and what was done with it. */
export const accessAPI = {
  grantAccess: (deviceId: number, body: AccessGrant) => client.post(`/devices/${deviceId}/access/`, body),
  revokeAccess: (deviceId: number, userId: number) => client.delete(`/devices/${deviceId}/access/${userId}/`),
  transferOwnership: (deviceId: number, user_id: number) =>
    client.post(`/devices/${deviceId}/access/transfer/`, { user_id }),
  getEvents: (deviceId: number, page?: number, endpoint?: number) =>
    client.get<EventRecord[] | EventPage>(`/devices/${deviceId}/events/`, {
      params: { feed: 1, page: laterPage(page), endpoint },
    }),
  getMyEvents: (page?: number) =>
    client.get<EventPage>('/devices/events/mine/', { params: { page: laterPage(page) } }),
}
