import { devicesAPI } from '@/core/api/devices'
import { housesAPI } from '@/core/api/houses'
import { usersAPI } from '@/core/api/users'
import { useAuthStore } from '@/core/session/auth-store'
import { serverNowMs } from '@/core/session/server-clock'
import { singleFlight } from '@/lib/single-flight'
import { inTime } from '@/lib/wait-within'
import { deviceToModule } from '@/model/records/device-mapping'
import { type DeviceRecord, type DoorStateRecord, usableDevices } from '@/model/records/device-record'
import type { House } from '@/model/records/house'
import type { Invite } from '@/model/records/invite'
import type { Module } from '@/model/records/module'
import { aggregateUsers } from '@/model/records/people'
import type { Person } from '@/model/records/person'

/** The user's hubs and everybody with access to them, in the form in which the store keeps them. */
export interface Hubs {
  modules: Module[]
  users: Person[]
}

/** Fails when the app can read none of the hubs: they are not gone. */
export function readHubs(
  answer: DeviceRecord[],
  userId: number | undefined,
): Hubs & { devices: DeviceRecord[] } {
  const devices = usableDevices(answer)
  if (answer.length > 0 && devices.length === 0) throw new Error('The app can read none of the hubs')
  return {
    devices,
    modules: devices.map((device, i) => deviceToModule(device, { primary: i === 0, currentUserId: userId })),
    users: aggregateUsers(devices, userId, serverNowMs()),
  }
}

/** Somebody waits for the answer with a finger on the button. */
const PATIENCE_MS = 5000

/** What the server holds at this moment, for one question: the store stays as it is. Fails when no answer comes in time. */
export async function hubsNow(ms = PATIENCE_MS): Promise<Hubs> {
  const userId = useAuthStore.getState().user?.id
  return readHubs(await inTime(devicesAPI.getDevices({ timeout: ms }), ms), userId)
}

/** For requests that went out together: one question serves them all, once the last of them has ended. */
export const hubsAfter = (requests: Promise<unknown>[]) =>
  singleFlight(() => Promise.allSettled(requests).then(() => hubsNow()))

export async function doorRecordNow(deviceId: number): Promise<DoorStateRecord | undefined> {
  const { data } = await inTime(devicesAPI.getDoors({ timeout: PATIENCE_MS }), PATIENCE_MS)
  return data.doors?.find(({ device }) => device === deviceId)?.door ?? undefined
}

export const housesNow = (): Promise<House[]> =>
  inTime(housesAPI.getHouses({ timeout: PATIENCE_MS }), PATIENCE_MS)

export const invitesNow = (): Promise<Invite[]> =>
  inTime(usersAPI.listInvites({ timeout: PATIENCE_MS }), PATIENCE_MS)

/** Who has access, and who is invited. */
export interface GivenAccess {
  users: Person[]
  invites: Invite[]
}

/** Where one of the two gets lost, the other may still show what was asked for. */
export async function accessNow(): Promise<GivenAccess> {
  const [invites, users] = await Promise.all([
    invitesNow().catch(() => []),
    hubsNow().then(
      hubs => hubs.users,
      () => [],
    ),
  ])
  return { users, invites }
}
