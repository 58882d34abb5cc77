import { beforeEach, expect, test, vi } from 'vitest'
import { ensureKeyRegistered } from '@/ble/ble-index'
import {
  authAPI,
  consumeAccountDeleted,
  consumeSessionExpired,
  devicesAPI,
  housesAPI,
} from '@/core/api/api-client'
import { useAuthStore } from '@/core/session/auth-store'
import { signInApp } from '@/core/session/test-sign-in'
import { useStore } from '@/store/device-store'
import { type Home, newHome } from '../../../../simulator/test-world'
import { deleteNow, newBlockersIn } from './delete-now'
import { blockerRoute } from './deletion-blocker-route'

const SARA = '989121110001' // owns the house and its hubs
const REZA = '989121110002' // lives there

let home: Home

beforeEach(() => {
  useAuthStore.getState().logout()
  home = newHome()
})

test('whoever is the only owner is told what comes first, and can leave after that', async () => {
  await signInApp(home.server, SARA)
  const { data: status } = await authAPI.getDeletionStatus()
  expect(status).toMatchObject({ has_password: true, can_delete: false })
  expect(status.blockers.map(blockerRoute)).toEqual([
    { pathname: '/(app)/edit-device', params: { id: '4' } },
    { pathname: '/(app)/edit-device', params: { id: '5' } },
    { pathname: '/(app)/(tabs)/people', params: { house: '1' } },
  ])
  const refusal = await deleteNow('sara-home').catch(newBlockersIn)
  expect(refusal).toEqual(status.blockers)

  for (const id of [4, 5]) await devicesAPI.removeDevice(id)
  await housesAPI.deleteHouse(1)
  home.server.disturb('POST /auth/me/delete/', 'lose answer')
  await expect(deleteNow('sara-home')).rejects.toThrow()
  await expect(deleteNow('sara-home')).rejects.toThrow()
  expect(useAuthStore.getState().isAuthenticated).toBe(false)
  expect([consumeAccountDeleted(), consumeSessionExpired()]).toEqual([true, false])
  expect(home.server.records.accounts.map(({ phone }) => phone)).not.toContain(SARA)
})

test('a deleted account is gone from phone, server and hubs, and its history stays', async () => {
  const { records } = home.server
  await signInApp(home.server, REZA)
  await ensureKeyRegistered()
  await useStore.getState().fetchAll()
  const { list } = home.world.hub('40d3e521')
  expect(list.keys.size).toBe(1)
  await expect(deleteNow('guess')).rejects.toThrow('Your current password is incorrect')
  expect(consumeAccountDeleted()).toBe(false)

  await deleteNow('reza-home')
  expect([consumeAccountDeleted(), consumeSessionExpired()]).toEqual([true, false])
  expect(useAuthStore.getState().user).toBeNull()
  expect(useStore.getState().modules).toEqual([])
  expect(records.accounts.map(({ phone }) => phone)).not.toContain(REZA)
  expect(home.world.hub('40d3e521').list.keys.size).toBe(0)

  await signInApp(home.server, SARA)
  const { data: history } = await devicesAPI.getEvents(4, 1)
  expect(JSON.stringify(history)).toContain('"user_name":"Reza Amini"')
})

test('an answer that comes after the next person has signed in leaves them signed in', async () => {
  await signInApp(home.server, REZA)
  const answer = home.server.hold('POST /auth/me/delete/')
  const deletion = deleteNow('reza-home')
  await vi.waitFor(() => expect(home.server.records.accounts).toHaveLength(2))
  await authAPI.me().catch(() => {})
  await signInApp(home.server, SARA)
  answer()
  await deletion
  expect(useAuthStore.getState().user?.phone_number).toBe(SARA)
})
