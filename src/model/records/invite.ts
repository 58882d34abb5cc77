/** A pending invitation as the server lists it: for one hub, or for those in `targets`. */
export interface Invite {
  id: number
  first_name?: string
  last_name?: string
  contact_phone?: string
  contact_email?: string
  device_id?: number | null
  device_name?: string
  targets?: InviteTarget[]
  created_at: string
  expires_at?: string | null
  expired?: boolean
}

export interface InviteTarget {
  device_id: number
  device_name: string
  can_control_door?: boolean
  can_control_garage?: boolean
}
