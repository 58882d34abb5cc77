import { type House, type HouseRole, usableHouse } from '@/model/records/house'
import { client, type RequestLimits } from '../session/http-client'
import { type EventPage, laterPage } from './access'
import { listOf } from './list-of'

export interface MemberChange {
  user_id: number
  role?: HouseRole
  can_invite_members?: boolean
}

export const housesAPI = {
  getHouses: (limits: RequestLimits = {}) =>
    client.get('/houses/', limits).then(answer => listOf<House>(answer).map(usableHouse)),
  createHouse: (body: { name: string; address?: string }) => client.post<House>('/houses/', body),
  updateHouse: (houseId: number, body: { name?: string; address?: string }) =>
    client.patch<House>(`/houses/${houseId}/`, body),
  deleteHouse: (houseId: number) => client.delete(`/houses/${houseId}/`),
  addMember: (houseId: number, body: MemberChange) => client.post(`/houses/${houseId}/members/`, body),
  leaveHouse: (houseId: number) => client.delete(`/houses/${houseId}/members/me/`),
  getEvents: (houseId: number, page?: number) =>
    client.get<EventPage>(`/houses/${houseId}/events/`, { params: { page: laterPage(page) } }),
}
