import type { UserRecord } from './device-record'
import type { Module } from './module'

export type HouseRole = 'owner' | 'member' | 'guest'

export interface House {
  id: number
  name: string
  address: string
  my_role: HouseRole
  my_capabilities?: { can_invite_members?: boolean }
  members: HouseMember[]
}

export interface HouseMember {
  user: UserRecord
  role: HouseRole
  can_invite_members?: boolean
  owned_devices?: { name: string }[]
}

/** One member whose account is gone, or a house that comes without its members, must not keep a page from being shown. */
export const usableHouse = (house: House): House => ({
  ...house,
  members: house.members?.filter(member => member?.user) ?? [],
})

/** The house that shows hubs without one: the last the user owns, else the last. */
export function orphanHouseId(houses: House[]): number | undefined {
  return (houses.findLast(house => house.my_role === 'owner') ?? houses.at(-1))?.id
}

/** The house that shows the hubs with this house id. */
export const houseOf = (houseId: number | undefined, houses: House[]) =>
  houses.find(({ id }) => id === (houseId ?? orphanHouseId(houses)))

/** What is said of a house's doors, with its name where there are several: each may have an "Entrance". */
export function withHouse(text: string, houseId: number | undefined, houses: House[]): string {
  const house = houseOf(houseId, houses)
  return house && houses.length > 1 ? `${text} · ${house.name}` : text
}

export function modulesInHouse(modules: Module[], houseId: number | undefined, houses: House[]): Module[] {
  const orphans = orphanHouseId(houses)
  return modules.filter(module => (module.houseId ?? orphans) === houseId)
}
